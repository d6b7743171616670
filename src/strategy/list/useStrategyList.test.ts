/*
 * Mounts strategy lists in small components and watches their rows while the service's answers,
 * told changes, the page's visibility and the sort order interfere with each other. The first test
 * settles each request by hand to fix the order of events; the others replace the service with
 * functions that answer from their own data. Changes go in through tellStrategyChange, as they
 * would from elsewhere in the app.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, ref } from 'vue'
import { strategyApi } from '@/api/strategy'
import { fakePage } from '@/platform/__mocks__/pages'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { sortStrategies, type SortKey } from './sorting'
import { useStrategyList, type StrategyList } from './useStrategyList'

vi.mock('@/platform/pages')

/**
 * One entry for each request, in the order asked; calling it settles that request.
 */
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
// Unmounting stops the watchers that the list has created in setup, so they don't run on into the
// next test.
afterEach(() => page.unmount())

const shown = () => list.rows.map(({ id, runtime }) => [id, runtime.status])

test('an answer that was on its way undoes no pause and no deletion', async () => {
  answers[0]!(reply(1, 2, 3))
  await flushPromises()
  // This request is out before the two changes are told, so its answer still has strategy 1 active
  // and strategy 2 present.
  void list.reload()
  tellStrategyChange({ id: '1', status: 'paused' })
  tellStrategyChange({ id: '2', status: 'deleted' })
  answers[1]!(reply(1, 2, 3))
  await flushPromises()
  expect(shown()).toEqual([
    ['1', 'paused'],
    ['3', 'active'],
  ])

  // The list has sent a third request without a call from the test. Its answer is taken as it
  // stands, so strategy 1 reads active again: a told change doesn't cover later answers for good.
  answers[2]!(reply(1, 3))
  await flushPromises()
  expect(shown()[0]).toEqual(['1', 'active'])
})

test('a card shows what closing has brought, and stays until the user comes back, whatever the filter', async () => {
  const own = { id: 7, name: 'Mine', status: 'active', total_realized_pnl: 40 }
  vi.spyOn(strategyApi, 'getMine').mockImplementation(async (query) => {
    // Without a status the strategy matches itself. That is the question for "all", since "all"
    // isn't sent, and it lets the settled card find its new figures while the filter "active"
    // finds nothing.
    const { status = own.status } = query as { status?: string }
    return { code: 0, data: status === own.status ? [{ ...own }] : [] }
  })
  let running!: StrategyList
  const pane = mount(
    defineComponent({
      setup: () => {
        running = useStrategyList('mine', () => ({ status: 'active' }))
        return () => null
      },
    }),
  )
  const gains = () => running.rows.map(({ totalRealizedPnl, runtime }) => [runtime.status, totalRealizedPnl])
  await flushPromises()
  expect(gains()).toEqual([['active', 40]])

  // The service's data changes before the change is told, because telling it makes the list ask
  // again. The filtered answer is now empty, so the card stays only as a settled row, with 25 from
  // the question for all instead of the old 40.
  Object.assign(own, { status: 'paused', total_realized_pnl: 25 })
  tellStrategyChange({ id: '7', status: 'paused' })
  await flushPromises()
  expect(gains()).toEqual([['paused', 25]])

  // A change of visibility clears the settled ids, so the renewed answer for "active", which is
  // empty, then counts alone.
  fakePage.visible.value = false
  await flushPromises()
  fakePage.visible.value = true
  await flushPromises()
  expect(gains()).toEqual([])
  pane.unmount()
})

/** Sixty strategies; the last has the most users. The service sends at most forty at once. */
const users = Array.from({ length: 60 }, (_, at) => ({ id: at + 1, name: `No. ${at + 1}`, uses: at }))
const pageOf = ({ page, size }: { page: number; size: number }) => {
  // Asked for 50, it gives 40, so page 2 starts at strategy 41. A short page is therefore not the
  // last one here; the total of 60 tells when to stop.
  const length = Math.min(size, 40)
  return { code: 0, data: { items: users.slice((page - 1) * length, page * length), total: 60 } }
}

test('for an order that the service lacks, all are loaded before the first card changes', async () => {
  const asked: string[] = []
  // Settled at first, so that the second page of the service's own order comes at once. It is
  // replaced below to hold back page 2 of the new order.
  let wait = Promise.resolve()
  vi.spyOn(strategyApi, 'getLibrary').mockImplementation(async (query) => {
    const { page, size } = query as { page: number; size: number }
    asked.push(`${page} of ${size}`)
    if (page > 1) await wait
    return pageOf({ page, size })
  })
  const sort = ref<SortKey>('comprehensive')
  let square!: StrategyList
  const pane = mount(
    defineComponent({
      setup: () => {
        square = useStrategyList(
          'official',
          () => ({ sort: sort.value }),
          (cards) => sortStrategies(cards, sort.value, 'desc'),
        )
        return () => null
      },
    }),
  )
  const ids = () => square.rows.map(({ id }) => Number(id))
  await flushPromises()
  const first = Array.from({ length: 15 }, (_, at) => 15 - at)
  expect(ids()).toEqual(first)
  // Better ones come later, and stand below.
  await square.more()
  // Each page is arranged by itself: 15 to 1, then 30 to 16, though the second page has the more
  // popular ones.
  expect(ids()).toEqual([...first, ...first.map((id) => id + 15)])

  asked.length = 0
  let answer!: () => void
  wait = new Promise((resolve) => (answer = resolve))
  sort.value = 'uses'
  await flushPromises()
  // Page 1 has been answered and page 2 hasn't, so the old cards must still stand.
  expect(ids().slice(0, 15)).toEqual(first)
  answer()
  await flushPromises()
  expect(ids()).toEqual(first.map((id) => id + 45))
  await square.more()
  // 45 to 31, cut from the rows already loaded; the record of requests below therefore ends with
  // the two that loaded all sixty.
  expect(ids().slice(15)).toEqual(first.map((id) => id + 30))
  expect(asked).toEqual(['1 of 50', '2 of 50'])
  pane.unmount()
})
