/*
 * Fixes, mostly in tables, how a price or a change is written and how a loose ticker payload
 * becomes a quote. The functions are called directly, without mocks. Texts are compared as a
 * whole, while the ticker tables check only the fields they name, since the arrival times differ
 * from run to run.
 */
import { expect, test } from 'vitest'
import { formatChangePercent, formatMarketPrice, splitPrice, priceDecimals } from './priceText'
import { createEmptyQuote, mergeTicker, normalizeTicker } from './quote'

test.each([
  [1234567.891, '1,234,567.89'],
  [-1234.5, '-1,234.5'],
  [65432.1, '65,432.1'],
  [0.000123456, '0.00012346'],
  [2, '2'],
  [0, '--'],
  [Number.NaN, '--'],
])('the price %d reads %s', (price, text) => expect(formatMarketPrice(price)).toBe(text))

// 81,101.20 is cut after 81,101.2, which leaves "0"; with 2.00000, the decimal point goes with the
// zeros.
test.each([
  [81_101.2, 2, '0'],
  [2, 5, '.00000'],
  [65_432.12, 2, ''],
  [0, 2, ''],
])('the price %d leaves out "%s"', (price, decimals, zeros) =>
  expect(splitPrice(price, decimals).zeros).toBe(zeros),
)

// A limit itself belongs to the larger size: exactly 10,000 has 2 decimals, 9999.99 already has 3.
test('a price has more decimals the smaller it is', () =>
  expect([10_000, 9999.99, 15, 1, 0.1, 0.01, 0.0099].map(priceDecimals)).toEqual([2, 3, 4, 5, 6, 7, 8]))

test.each([
  [1.5, '+1.50%'],
  [-0.006, '-0.01%'],
  [0.001, '0.00%'],
  [null, '--'],
])('the change %s reads %s', (change, text) => expect(formatChangePercent(change)).toBe(text))

// P counts as a ratio up to 1, so 0.0125 becomes 1.25, while 1.25 stays. An opening price of 0
// counts as absent, and prev_close gives (1900 - 2000) / 2000 = -5 %.
test.each([
  ['a part of one', { s: 'BTCUSDT', c: '650.5', P: '0.0125' }, { lastPrice: 650.5, changePercent: 1.25 }],
  ['a part above one', { s: 'BTCUSDT', c: 3, P: 1.25 }, { changePercent: 1.25 }],
  ['in percent', { symbol: 'btc-usdt', last_price: 3, change_pct_24h: '0.5' }, { changePercent: 0.5 }],
  ['no change', { symbol: 'BTC/USDT', last_price: 3, change_pct_24h: 0 }, { changePercent: 0 }],
  ['the first price', { data: [{ symbol: 'BTCUSDT', last: 1900, open24: 2000 }] }, { changePercent: -5 }],
  ['the last close', { symbol: 'BTCUSDT', last: 1900, open24: 0, prev_close: 2000 }, { changePercent: -5 }],
  ['nothing', { symbol: 'BTCUSDT', last: 1900 }, { changePercent: null }],
])('a reply tells the change by %s', (_, payload, figures) =>
  expect(normalizeTicker(payload, 'reply')).toMatchObject({ wsSymbol: 'BTCUSDT', ...figures }),
)

test('the socket tells the change in percent or not at all', () => {
  // In a reply, either P or o would yield a change; from the socket, both are ignored.
  const ticker = { s: 'BTCUSDT', c: 3, P: 0.5, o: 2 }
  expect(normalizeTicker(ticker, 'socket')?.changePercent).toBeNull()
  expect(normalizeTicker({ ...ticker, change_pct_24h: 0.5 }, 'socket')?.changePercent).toBe(0.5)
})

test.each([null, {}, { c: 3 }, { s: '@ticker' }])('%j names no pair', (payload) =>
  expect(normalizeTicker(payload, 'socket')).toBeNull(),
)

test('a newer quote leaves what it does not know', () => {
  const held = { ...createEmptyQuote('BTCUSDT'), lastPrice: 100, changePercent: 2, high24: 110 }
  const newer = { ...createEmptyQuote('BTCUSDT'), lastPrice: 101 }
  expect(mergeTicker(held, newer)).toEqual({ ...held, lastPrice: 101 })
  // A change of 0 is known and replaces 2; a price of 0 is not, so 100 stays.
  expect(mergeTicker(held, { ...createEmptyQuote('BTCUSDT'), changePercent: 0 })).toEqual({
    ...held,
    changePercent: 0,
  })
})
