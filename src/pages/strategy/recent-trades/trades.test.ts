/*
 * Checks how a number of days, a filter and raw order rows become the trades and sums of the page.
 * The orders pass through `readStrategyOrder` first, so its reading of the fields is tested along
 * with them. Only the fetch needs a replaced service call; `tradesOf` returns its result together
 * with the query that was sent.
 */
import { expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { parseTimestamp } from '@/platform/time'
import { orderTimes } from '@/strategy/trades/orderTexts'
import { readStrategyOrder } from '@/strategy/trades/orders'
import { averageHold, fetchPublicTrades, matches, readDays, sumOfResults, type TradeFilter } from './trades'

const ALL: TradeFilter = { days: 30, side: 'all', result: 'all' }

// A missing text counts as 0 and "soon" as NaN; neither is above 0, so both give 30. 12.7 is
// rounded down, and 500 is capped at 365.
test.each([
  [undefined, 30],
  ['0', 30],
  ['-5', 30],
  ['soon', 30],
  ['12.7', 12],
  ['500', 365],
])('an address with days=%s asks for %s days', (text, days) => expect(readDays(text)).toBe(days))

/**
 * Returns the result filters that let the row through while the side is "long". The row is spread
 * last, so it can replace the direction "buy".
 */
const kept = (row: object) =>
  (['all', 'win', 'lose'] as const).filter((result) =>
    matches(readStrategyOrder({ direction: 'buy', ...row }), { ...ALL, side: 'long', result }),
  )

test('a filter goes by the word of the service, whatever fees have left; what is open has no result', () => {
  expect(kept({ status: 'win', pnl: -3 })).toEqual(['all', 'win'])
  expect(kept({ status: 'flat', pnl: 0 })).toEqual(['all'])
  // A gain of 3 is no win yet, because the status and not the sign of `pnl` is compared.
  expect(kept({ status: 'open', pnl: 3 })).toEqual(['all'])
  expect(kept({ status: 'win', direction: 'short' })).toEqual([])
})

async function tradesOf(reply: object) {
  const call = vi.spyOn(strategyApi, 'getOrderHistory').mockResolvedValue({ code: 0, data: reply })
  const trades = await fetchPublicTrades('3', { ...ALL, result: 'lose' }, { page: 2, size: 20 })
  return { trades, query: call.mock.calls.at(-1)![1] }
}

test('the service filters the trades of all, and its times are those of its own clock', async () => {
  const { trades, query } = await tradesOf({
    items: [{ entry_time: '2024-05-01 09:30:00', exit_time: '2024-05-01T02:05:00Z' }, { status: 'open' }],
    total: 45,
    summary: { total: 50, win: 3, lose: 2, win_rate: '60' },
  })
  expect(query).toEqual({ page: 2, size: 20, days: 30, direction: undefined, status: 'lose' })
  const [trade] = trades.rows!
  // A time without a zone is already Shanghai time, while 02:05 with a Z is UTC and shows eight
  // hours later, as 10:05.
  expect(orderTimes(trade!)).toBe('05/01 09:30 → 10:05')
  expect(parseTimestamp(trade!.entryTime, 'shanghai')).toBe(1714527000000)
  // The total of the reply, 45, goes before the 50 of its summary.
  expect(trades).toMatchObject({ total: 45, summary: { winRate: 60, won: 3, lost: 2 } })
})

test('sums leave out what is unknown, and are unknown without anything known', () => {
  const orders = [{ pnl: 3, hold_minutes: 10 }, { pnl: '-1.5', hold_minutes: 20 }, {}].map(readStrategyOrder)
  expect([sumOfResults(orders), averageHold(orders)]).toEqual([{ pnl: 1.5, beforeFees: false }, 15])
  // The slice leaves only the order without figures, so the sum is null and not 0. An empty list
  // does add up to 0.
  expect([sumOfResults(orders.slice(2)).pnl, averageHold(orders.slice(2))]).toEqual([null, null])
  expect(sumOfResults([])).toEqual({ pnl: 0, beforeFees: false })
  const gross = readStrategyOrder({ gross_pnl: 2 })
  // 3 - 1.5 + 2 is 3.5, and one order before fees marks the whole sum so.
  expect(sumOfResults([...orders, gross])).toEqual({ pnl: 3.5, beforeFees: true })
})
