import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { strategyApi } from '@/api/strategy'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'
import { useStrategyList, type StrategyList } from './useStrategyList'

vi.mock('@/platform/pages')

const answers: ((reply: unknown) => void)[] = []
/** The service's reply, from before any change. */
const reply = (...ids: number[]) => ({
  code: 0,
  data: ids.map((id) => ({ id, name: `No. ${id}`, status: 'active' })),
})

let list: StrategyList
let page: ReturnType<typeof mount>

beforeEach(() => {
  answers.length = 0
  vi.spyOn(strategyApi, 'getMine').mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  page = mount(
    defineComponent({
      setup: () => {
        list = useStrategyList('mine')
        return () => null
      },
    }),
  )
})
afterEach(() => page.unmount())

const shown = () => list.rows.map(({ id, runtime }) => [id, runtime.status])

test('an answer that was on its way undoes no pause and no deletion', async () => {
  answers[0]!(reply(1, 2, 3))
  await flushPromises()
  void list.reload()
  tellStrategyChange({ id: '1', status: 'paused' })
  tellStrategyChange({ id: '2', status: 'deleted' })
  answers[1]!(reply(1, 2, 3))
  await flushPromises()
  expect(shown()).toEqual([
    ['1', 'paused'],
    ['3', 'active'],
  ])

  void list.reload()
  answers[2]!(reply(1, 3))
  await flushPromises()
  expect(shown()[0]).toEqual(['1', 'active'])
})
