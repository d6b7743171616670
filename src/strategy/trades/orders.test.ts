/*
 * Checks how raw rows of the service turn into orders and then into texts. Nearly every case
 * starts at `readStrategyOrder` and hands its result to the functions of `orderTexts`, so a change
 * in the reading can break a case about wording. The expected words are Chinese, so the cases hold
 * only while `$tr` answers in that language.
 */
import { expect, test } from 'vitest'
import { readStrategyOrder } from './orders'
import { batchName, formatDetailPrice, orderOutcome, orderPrices, orderTimes } from './orderTexts'

test.each([
  ['BTCUSDT', 'BTC/USDT'],
  ['eth/usdt', 'ETH/USDT'],
  ['sol', 'SOL/USDT'],
  [undefined, ''],
])('the pair of an order with the symbol %s is "%s"', (symbol, pair) =>
  expect(readStrategyOrder({ symbol }).pair).toBe(pair),
)

test('orders without an id are told apart, and an unknown gain is none of 0', () => {
  // Both ids come from a counter that runs on between calls, so only their difference is checked
  // and not their numbers.
  const [one, other] = [{}, {}].map(readStrategyOrder)
  expect(one!.id).not.toBe(other!.id)
  expect(one).toMatchObject({ pnl: null, returnPct: null, entryPrice: null, side: null })
  // A blank `pnl` counts as unknown, so the gross gain of 1 stands in for it and is marked as
  // before fees.
  expect(readStrategyOrder({ gross_pnl: 1, pnl: -3 })).toMatchObject({ pnl: -3, beforeFees: false })
  expect(readStrategyOrder({ gross_pnl: 1, pnl: '' })).toMatchObject({ pnl: 1, beforeFees: true })
})

// "closed" has no text of its own, so the exit reason decides there, while "lose" outranks the
// take-profit beside it.
test.each([
  [{ status: 'OPEN', exit_reason: 'stop_loss' }, '持仓中', undefined],
  [{ status: 'closed', exit_reason: 'take_profit' }, '止盈', 'up'],
  [{ status: 'lose', exit_reason: 'take_profit' }, '亏损', 'down'],
  [{ status: 'flat' }, '持平', undefined],
  [{ status: 'closed', exit_reason: 'Liquidated' }, 'liquidated', undefined],
  [{}, '--', undefined],
])('%o ends as "%s"', (row, text, tone) =>
  expect(orderOutcome(readStrategyOrder(row))).toEqual({ text, tone }),
)

/**
 * The entry names UTC and moves on by eight hours to 08:05; the exit names no zone and keeps its
 * digits.
 */
const closed = {
  entry_time: '2024-05-01T00:05:00Z',
  exit_time: '2024-05-01 9:30',
  entry_price: '65432.1',
  exit_price: 66000,
}
test.each([
  [closed, '65,432.10 → 66,000.00', '05/01 08:05 → 09:30'],
  [{ ...closed, exit_time: '2024-05-02 01:00' }, '65,432.10 → 66,000.00', '05/01 08:05 → 05/02 01:00'],
  [{ ...closed, status: 'open' }, '65,432.10', '05/01 08:05'],
  [{ entry_time: 'today' }, '-- → --', 'today → --'],
])('the way of %o', (row, prices, times) => {
  const order = readStrategyOrder(row)
  expect([orderPrices(order), orderTimes(order)]).toEqual([prices, times])
})

test.each([
  [65_432.1, '65,432.10'],
  [12.3456789, '12.3457'],
  [0.00012345, '0.000123'],
  [0.00001234, '0.00001234'],
  [-1234.5, '-1,234.50'],
  [null, '--'],
])('the price %s shows as %s', (price, text) => expect(formatDetailPrice(price)).toBe(text))

test('a martingale order has its fills by name', () => {
  const { batches } = readStrategyOrder({ batches: [{ batch_index: 0 }, { batch_index: 2, size: 0.5 }] })
  expect(batches.map(batchName)).toEqual(['首仓', '加仓 #2'])
  expect(batches.map(({ size }) => size)).toEqual(['0', '0.5'])
})
