/*
 * Checks choosing, naming and searching templates against a mocked library. Time is faked because
 * a search waits for a pause in typing, so the timers have to be run before an answer can be seen.
 * Between a change of the text and that moment, the tests see the rows filtered on the spot.
 */
import { effectScope, nextTick, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { emptyUserState } from '@/session/userState'
import { useTemplates } from './useTemplates'

vi.mock('@/platform/pages')

/**
 * The second row has no name and the third no id, so just 1 and 3 become cards.
 */
const rows = [
  { id: 1, name: '趋势突破', description: '顺势' },
  { id: 2, name: '' },
  { name: '没有编号' },
  { id: 3, name: '网格守望', description: '<p>低买高卖</p>' },
]
const getLibrary = vi.fn<typeof strategyApi.getLibrary>()

let scope: EffectScope
beforeEach(() => {
  emptyUserState()
  vi.useFakeTimers()
  // The composable runs outside a component here. Stopping the scope ends its watcher, which could
  // otherwise react in a later test.
  scope = effectScope()
  vi.spyOn(strategyApi, 'getLibrary').mockImplementation(getLibrary)
  getLibrary.mockReset().mockResolvedValue({ items: rows })
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

async function openTemplates() {
  const templates = scope.run(useTemplates)!
  await vi.runAllTimersAsync()
  return templates
}

test('nothing is chosen before the user does, and its name stands until he types his own', async () => {
  const { found, chosen, choose, name } = await openTemplates()
  expect(found.value.map(({ id }) => id)).toEqual(['1', '3'])
  const [trend, grid] = found.value
  expect([chosen.value, name.value]).toEqual([undefined, ''])
  choose(trend!)
  expect(name.value).toBe('趋势突破')
  choose(grid!)
  expect([chosen.value?.id, name.value]).toEqual(['3', '网格守望'])
  name.value = '我的'
  choose(trend!)
  expect(name.value).toBe('我的')
  // A blank name counts as none: `choose` drops it, and the title of the chosen strategy shows
  // again.
  name.value = ' '
  choose(grid!)
  expect(name.value).toBe('网格守望')
})

test('a search filters at once, then asks once; one that fails is no empty result', async () => {
  const { text, found, loaded } = await openTemplates()
  text.value = '低'
  await nextTick()
  text.value = '低买'
  await nextTick()
  // No answer yet: '低买' is found in the description of row 3, once its tags are gone.
  expect(found.value.map(({ id }) => id)).toEqual(['3'])
  getLibrary.mockResolvedValue({ items: [{ id: 9, name: '别的名字' }] })
  await vi.runAllTimersAsync()
  // The load for '低' finds after its pause that a newer one has begun, and never reaches the
  // service.
  expect(getLibrary.mock.calls.map(([query]) => query?.keyword)).toEqual(['', '低买'])
  // Once the service has answered, its rows stand as they are, even if the keyword isn't in them.
  expect(found.value.map(({ id }) => id)).toEqual(['9'])

  getLibrary.mockRejectedValue(new Error('down'))
  text.value = '趋势'
  await nextTick()
  await vi.runAllTimersAsync()
  // The list is empty here too, so `failed` is what tells this from a search without results.
  expect([found.value, loaded.failed]).toEqual([[], true])
})
