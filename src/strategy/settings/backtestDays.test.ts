/*
 * Checks the length of a backtest in whole days, from dates or candles.
 */
import { expect, test } from 'vitest'
import { backtestDays } from './backtestDays'

// 500 candles of 15 minutes are 7500 minutes, or 5.2 days, rounded to 5; ten minutes still count
// as one day.
test.each([
  [{ klineCount: 500, timeframe: '15m' }, 5],
  [{ klineCount: '10', timeframe: '1m' }, 1],
  [{ klineCount: 3, timeframe: '1W' }, 21],
  [{ klineCount: 500, timeframe: '7x' }, null],
  [{ klineCount: -5, timeframe: '1d' }, null],
  [{ start: '2024年1月1日', end: '2024-01-31T08:00:00Z', klineCount: 500, timeframe: '15m' }, 30],
  [{ start: '2024.3.5', end: '2024/03/05' }, 1],
  [{ start: '2024-01-01', timeframe: '1h' }, null],
  [{}, null],
])('a backtest of %o covers %s days', (span, days) => expect(backtestDays(span)).toBe(days))
