/*
 * Mounts useSignalList in an empty component and looks at what it asks of the service and what it
 * makes of the replies. openList sets the page's address, queues the replies and returns the list
 * with helpers that read the latest request and the figures at the time they are called.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { strategyApi } from '@/api/strategy'
import { fakePage } from '@/platform/__mocks__/pages'
import { useSignalList } from './useSignalList'

vi.mock('@/platform/pages')

const pages: ReturnType<typeof mount>[] = []
// splice empties the array while handing over its pages, so no page is unmounted twice.
afterEach(() => pages.splice(0).forEach((page) => page.unmount()))

/** The list of a page with this address, whose service answers so, one reply after the other. */
async function openList(address: Record<string, string>, ...replies: object[]) {
  // Has to come before mounting, since the address is read once during setup.
  fakePage.query = address
  const ask = vi.spyOn(strategyApi, 'getBacktestSignals')
  // The reset clears the calls of earlier tests. When the queue is used up, further requests get
  // an empty page.
  ask.mockReset().mockImplementation(async () => ({ code: 0, data: replies.shift() ?? { items: [] } }))
  let list!: ReturnType<typeof useSignalList>
  pages.push(
    mount(
      defineComponent({
        setup: () => {
          list = useSignalList('backtest')
          return () => null
        },
      }),
    ),
  )
  await flushPromises()
  const asked = () => ask.mock.lastCall?.[1]
  const counts = () => list.figures.value.map(({ value }) => value)
  return { ...list, ask, asked, counts }
}

/**
 * The first held signals share trade 7 and fold into one row: of 10 with 3 held, 8 rows remain.
 */
const signals = (count: number, held = 0) =>
  Array.from({ length: count }, (_, at) => ({
    item_id: `s${at}`,
    backtest: { status: at < held ? 'HOLDING_POSITION' : 'EXECUTED', blocking_trade: { trade_no: 7 } },
  }))

test('without a strategy nothing is asked, and nothing is known', async () => {
  const { ask, list, counts } = await openList({})
  expect(ask).not.toHaveBeenCalled()
  expect(list.view).toBe('empty')
  expect(counts()).toEqual(['--', '--', '--', '--'])
})

// Neither choice replaces the other, because one sets the status and the other the direction.
test('a side and a status narrow the list down together, and "all" clears both', async () => {
  const { choose, chosen, asked } = await openList({ id: '5', backtestId: '12' })
  choose('holding_position')
  choose('short')
  await flushPromises()
  expect(asked()).toEqual({
    page: 1,
    size: 10,
    direction: 'short',
    status: 'holding_position',
    backtestId: 12,
  })
  expect(chosen.value).toEqual(['short', 'holding_position'])
  choose('')
  await flushPromises()
  expect(asked()).toMatchObject({ direction: '', status: '' })
  expect(chosen.value).toEqual([''])
})

// Ten signals fill a page of 10 although 8 rows are shown, so the list goes on. Nine don't fill
// it.
test.each([
  ['10 signals that fold into 8 rows', signals(10, 3), 8, false],
  ['9 signals', signals(9), 9, true],
])('%s, of a service that does not say whether more follow', async (_, items, rows, ended) => {
  const { list } = await openList({ id: '5', backtestId: 'x' }, { items })
  expect([list.rows.length, list.ended]).toEqual([rows, ended])
})

// The first total comes from the summary, the second from the reply itself. The 3 belongs to the
// filter "long" and must not replace 41.
test('a count that a reply leaves out stays, and the total of a filter is not that of all', async () => {
  const { counts, choose, list } = await openList(
    { id: '5' },
    { items: [], summary: { total_signals: 40, backtest_executed: 25 } },
    { items: [], total: 41 },
    { items: [], total: 3 },
  )
  expect(counts()).toEqual(['40', '25', '--', '--'])
  await list.reload()
  expect(counts()).toEqual(['41', '25', '--', '--'])
  choose('long')
  await flushPromises()
  expect(counts()[0]).toBe('41')
})
