/*
 * Pins down how user input, exchange symbols and channel names convert into each other, including
 * empty and malformed input.
 */
import { expect, test } from 'vitest'
import {
  cleanMarketSymbol,
  klineChannel,
  normalizeMarketPair,
  pairFromExchangeSymbol,
  splitMarketPair,
  tickerChannel,
} from './pair'

// Without a slash only USDT is split off, so `ETHBTC` counts as a base. A missing base gives "", a
// missing quote USDT.
test.each([
  ['btc', 'BTC/USDT'],
  ['btcusdt', 'BTC/USDT'],
  ['btc-usdt', 'BTC/USDT'],
  [' btc_usdt ', 'BTC/USDT'],
  ['ETHUSDT@kline_1m', 'ETH/USDT'],
  ['eth/usdt@ticker', 'ETH/USDT'],
  ['ETHBTC', 'ETHBTC/USDT'],
  ['USDT', 'USDT/USDT'],
  ['eth/btc', 'ETH/BTC'],
  ['BTC/', 'BTC/USDT'],
  ['A/B/C', 'A/B'],
  ['/USDT', ''],
  ['', ''],
  [null, ''],
])('the pair of %s is %s', (given, pair) => expect(normalizeMarketPair(given)).toBe(pair))

test('the other forms', () => {
  expect(cleanMarketSymbol('btc/usdt@ticker')).toBe('BTCUSDT')
  expect(cleanMarketSymbol('币安人生usdt')).toBe('币安人生USDT')
  // Naming the quote lets `ETHBTC` be split.
  expect(pairFromExchangeSymbol('ethbtc', 'btc')).toBe('ETH/BTC')
  expect(splitMarketPair('')).toEqual({ base: '', quote: 'USDT' })
  expect(tickerChannel('eth')).toBe('ETHUSDT@ticker')
  expect(klineChannel('BTC/USDT', '1h')).toBe('BTCUSDT@kline_1h')
  expect(klineChannel('BTC/USDT', '')).toBe('')
})
