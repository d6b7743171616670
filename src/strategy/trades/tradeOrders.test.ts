/*
 * Checks the orders sent to the exchange: the pair made from a product code, the figures and
 * status words, and the sorting by time. The figures are tested from the raw row on, through
 * `readTradeOrder`, while the other functions get their input directly.
 */
import { expect, test } from 'vitest'
import { latestFirst } from './latestFirst'
import { formatStrategySymbol } from './strategySymbol'
import { readTradeOrder } from './tradeOrders'
import { formatOrderStatusText, tradeOrderFigures } from './tradeOrderTexts'

// 10000002 is in the table and wins over the fallback; 10000099 isn't, so "BTCUSDT" is formatted
// in its place. "cmt_gold" names no quote currency and only loses its prefix.
test.each([
  ['cmt_adausdt', '', 'ADA/USDT'],
  ['BTC_USDT', '', 'BTC/USDT'],
  ['BTCUSDT_UMCBL', '', 'BTC/USDT'],
  ['ethbtc', '', 'ETH/BTC'],
  ['eth/usdt', '', 'ETH/USDT'],
  ['cmt_gold', '', 'GOLD'],
  ['10000002', 'BTCUSDT', 'ETH/USDT'],
  ['10000099', 'BTCUSDT', 'BTC/USDT'],
  ['10000099', '', '10000099'],
  ['', 'sol/usdt', 'SOL/USDT'],
  [' ', '', '--'],
])('the product code "%s" of a strategy on "%s" is %s', (code, fallback, pair) =>
  expect(formatStrategySymbol(code, fallback)).toBe(pair),
)

const figuresOf = (row: object) => tradeOrderFigures(readTradeOrder(row)).map(({ value }) => value)

test('an order says what it knows, and its prices once it has closed a position', () => {
  const opening = { order_type: 'LIMIT', size: '0.0123000', leverage: 20, open_price: '100' }
  expect(figuresOf(opening)).toEqual(['0.0123', '20x', 'LIMIT'])
  // A gain of 0 still counts as a closed position, since only null means none.
  expect(figuresOf({ order_type: 'MARKET', realized_pnl: 0, open_price: 100, close_price: '99.5' })).toEqual([
    '--',
    '--',
    '市价',
    '100.00 → 99.5000',
  ])
  expect(['reconciled', 'parked'].map(formatOrderStatusText)).toEqual(['已平仓', 'parked'])
})

// Ids 10 and 3 share one moment, in seconds and in ISO form, so the larger number decides. Id 4 is
// one second later once its zone is counted.
test('the latest comes first, however its time is written, and what has none last', () => {
  const rows = [
    { id: '9', createdAt: '' },
    { id: '3', createdAt: '2024-05-01T00:00:00Z' },
    { id: '10', createdAt: '1714521600' },
    { id: '4', createdAt: '2024-05-01T08:00:01+08:00' },
  ]
  expect(latestFirst(rows).map(({ id }) => id)).toEqual(['4', '10', '3', '9'])
})
