import { beforeEach, expect, test, vi } from 'vitest'
import { NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { open } from '@/platform/pages'
import { keptBacktest } from './keptBacktest'
import { startBacktest } from './startBacktest'
import { testStrategy } from './testStrategy'

vi.mock('@/api/strategy')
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
  api.startBacktest.mockResolvedValueOnce({ code: 0, data: null })
  await startBacktest(strategy, {}, go)
  expect(keptBacktest()).toBeUndefined()
})

const share = { id: 7, symbol: 'ETH/USDT', order_quantity_percent: 20 }

test.each([
  [
    { ...share, initial_margin: 80 },
    { order_quantity_value: 80, order_quantity_percent: 0 },
  ],
  [{ ...share, engine: 'martingale', martingale_config: {} }, { engine: 'martingale' }],
])('of the strategy %o is tested %o', async (record, sent) => {
  api.getBacktestList.mockResolvedValue(runs())
  api.getDetail.mockResolvedValue({ code: 0, data: record })
  api.startBacktest.mockResolvedValue({ code: 0, data: { id: 52 } })
  await testStrategy(strategy)
  expect(api.startBacktest.mock.calls[0]?.[1]).toMatchObject({ symbol: 'ETH/USDT', ...sent })
})

test('a strategy without an amount gets one before it is tested', async () => {
  api.getDetail.mockResolvedValue({ code: 0, data: share })
  await testStrategy(strategy)
  expect(open).toHaveBeenCalledWith('/pages/strategy/backtest', expect.anything())
  expect(api.startBacktest).not.toHaveBeenCalled()
})
