/*
 * Runs the start of a backtest against mocked services, with the stored strategy, the account's
 * equity and the backtest list set per test. Some tests call `startBacktest` directly with empty
 * settings; the others go through `testStrategy`, which first picks the initial money or opens the
 * set-up page. The order of the queued list replies matters: one is used up before sending, and
 * one each time a lost run is searched for.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { getWeexEquity } from '@/account/weexBalance'
import { NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { open } from '@/platform/pages'
import { keptBacktest } from './keptBacktest'
import { startBacktest } from './startBacktest'
import { testStrategy } from './testStrategy'

vi.mock('@/account/weexBalance')
vi.mock('@/api/strategy')
// A plain function instead of a mock, so the reset before each test leaves the price at 100.
vi.mock('@/market/lastPrice', () => ({ getSymbolLastPrice: async () => 100 }))
vi.mock('@/platform/pages')

const api = vi.mocked(strategyApi)
const strategy = { id: '7', title: 'Trend' }
const runs = (...ids: number[]) => ({
  code: 0,
  data: { items: ids.map((id) => ({ id })), total: ids.length },
})
const go = vi.fn<typeof open>()

beforeEach(() => vi.resetAllMocks())

test('a run whose answer got lost is found, also by the next try, and there is no second one', async () => {
  api.startBacktest.mockRejectedValue(new NetworkError('no answer'))
  // The replies serve, in turn, the look before sending (run 50), the search after the lost
  // answer, which fails too, and the search of the second try. There 51 differs from 50, so it
  // counts as the new run.
  api.getBacktestList
    .mockResolvedValueOnce(runs(50))
    .mockRejectedValueOnce(new NetworkError('no answer'))
    .mockResolvedValueOnce(runs(51, 50))
  expect(await startBacktest(strategy, {}, go)).toBe(false)
  expect(go).not.toHaveBeenCalled()
  expect(await startBacktest(strategy, {}, go)).toBe(true)
  expect(go.mock.calls[0]?.[1]).toMatchObject({ strategyId: '7', backtestId: '51' })
  expect(api.startBacktest).toHaveBeenCalledTimes(1)
})

test('a reply that names no run does not pass an earlier run off as the new one', async () => {
  api.getBacktestList.mockResolvedValue(runs())
  api.startBacktest.mockResolvedValueOnce({ code: 0, data: { id: 50 } })
  await startBacktest(strategy, {}, go)
  expect(keptBacktest()?.id).toBe('50')
  // With no id in the reply, only the forgetting in `startBacktest` keeps run 50 from staying.
  api.startBacktest.mockResolvedValueOnce({ code: 0, data: null })
  await startBacktest(strategy, {}, go)
  expect(keptBacktest()).toBeUndefined()
})

const inUsdt = (order_quantity_value: number) => ({ order_quantity_unit: 'quote', order_quantity_value })
const share = { order_quantity_percent: 20 }
const ladder = (...batch_values: number[]) => ({
  engine: 'martingale',
  martingale_config: { batch_values, funding: { mode: 'fixed' } },
})

// Each row holds stored fields, the account's equity, and what must be sent, or null for the
// set-up page. An order of 80 fits the usual 500, so the 82,000 is ignored; 900 doesn't, so the
// equity is used, cut to two decimals rather than rounded. The 5 ETH are worth 500 and need 50 as
// margin: 50 is enough, 49 isn't. Of a ladder only the first entry must be covered, so 600 as the
// second does no harm at 300.
test.each<[object, number | null, object | null]>([
  [inUsdt(80), 82_000, { order_quantity_value: 80, init_cash: 500 }],
  [inUsdt(900), 82_000.129, { order_quantity_value: 900, init_cash: 82_000.12 }],
  [inUsdt(900), 899, null],
  [{ ...inUsdt(80), ...share }, 300, { order_quantity_percent: 0, init_cash: 300 }],
  // 5 ETH at 100 USDT, with a leverage of 10.
  [{ order_quantity_unit: 'base', order_quantity_value: 5 }, 50, { init_cash: 50 }],
  [{ order_quantity_unit: 'base', order_quantity_value: 5 }, 49, null],
  [ladder(20, 600), 300, { engine: 'martingale', init_cash: 300 }],
  [ladder(400), 300, null],
  [ladder(20), null, null],
  // Its amount is missing.
  [share, 300, null],
])(
  'the strategy %j, on an account of %j, is tested with %j, or set up first',
  async (record, equity, sent) => {
    api.getBacktestList.mockResolvedValue(runs())
    api.getDetail.mockResolvedValue({ code: 0, data: { id: 7, symbol: 'ETH/USDT', ...record } })
    api.startBacktest.mockResolvedValue({ code: 0, data: { id: 52 } })
    vi.mocked(getWeexEquity).mockResolvedValue(equity)
    await testStrategy(strategy)
    expect(vi.mocked(open).mock.calls[0]?.[0]).toBe(
      `/pages/strategy/${sent ? 'backtest-result' : 'backtest'}`,
    )
    const bodies = api.startBacktest.mock.calls.map((call) => call[1])
    // Arrays must match in length too, so [] proves that nothing was sent, and one entry that
    // there was a single request.
    expect(bodies).toMatchObject(sent ? [{ symbol: 'ETH/USDT', ...sent }] : [])
  },
)

test('a lost run on the money of the account is found, though that is worth something else by now', async () => {
  api.getDetail.mockResolvedValue({ code: 0, data: { id: 7, symbol: 'ETH/USDT', ...inUsdt(900) } })
  api.startBacktest.mockRejectedValue(new NetworkError('no answer'))
  api.getBacktestList.mockResolvedValueOnce(runs(50)).mockRejectedValueOnce(new NetworkError('no answer'))
  // An order of 900 exceeds the usual 500, so both tries use the equity. Their bodies differ, 2000
  // against 2001, and are still taken for the same test because `send` puts 'equity' in place of
  // the amount.
  vi.mocked(getWeexEquity).mockResolvedValueOnce(2000).mockResolvedValueOnce(2001)
  await testStrategy(strategy)
  api.getBacktestList.mockResolvedValueOnce(runs(51, 50))
  await testStrategy(strategy)
  expect(api.startBacktest).toHaveBeenCalledTimes(1)
})
