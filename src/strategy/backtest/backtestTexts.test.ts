import { expect, test } from 'vitest'
import { backtestFigures } from './backtestTexts'
import { readBacktest } from './record'

const figuresOf = (run: object) =>
  backtestFigures(readBacktest({ status: 'completed', annualized_return: 400, total_fee: 0, ...run })!, [
    'annualizedReturn',
    'totalFee',
  ])

test('a return that a few days were reckoned up to a year for says so, and uncounted fees are no 0', () => {
  const candles = { backtest_mode: 'kline_count', timeframe: '1h' }
  expect(figuresOf({ ...candles, kline_count: 120 })).toMatchObject([
    { label: 'strategy_backtest_apr_projected', value: '+400.00%', tone: undefined },
    { value: '--' },
  ])
  expect(figuresOf({ ...candles, kline_count: 24 * 365, fee_rate: 0.0006 })).toMatchObject([
    { label: 'strategy_backtest_history_pages_text9', tone: 'up' },
    { value: '0.000' },
  ])
})
