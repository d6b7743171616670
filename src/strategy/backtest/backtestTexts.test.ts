/*
 * Checks the labels, tones and texts of a finished run's figures where its return needs a word of
 * caution.
 */
import { expect, test } from 'vitest'
import { backtestFigures } from './backtestTexts'
import { readBacktest } from './record'

/**
 * "completed" is read as done; otherwise every figure would be null. The tests pick figures by
 * their place in this list.
 */
const figuresOf = (run: object) =>
  backtestFigures(readBacktest({ status: 'completed', ...run })!, [
    'totalReturn',
    'annualizedReturn',
    'totalFee',
  ])

test('a return that a few days were reckoned up to a year for says so', () => {
  // 120 candles of 1h are 5 days, fewer than the 90 from which a yearly return counts as earned;
  // 24 * 365 of them are 365 days.
  const run = { annualized_return: 400, backtest_mode: 'kline_count', timeframe: '1h' }
  expect(figuresOf({ ...run, kline_count: 120 })[1]).toMatchObject({
    label: 'strategy_backtest_apr_projected',
    value: '+400.00%',
    tone: undefined,
  })
  expect(figuresOf({ ...run, kline_count: 24 * 365 })[1]).toMatchObject({
    label: 'strategy_backtest_history_pages_text9',
    tone: 'up',
  })
})

// Either a fee paid or a fee rate above 0 is enough. A missing fee shows as "--" but counts as 0.
test.each([
  [{ total_fee: 1.5 }, false, '1.500'],
  [{ total_fee: 1.5, fee_rate: 0 }, false, '1.500'],
  [{ total_fee: 0, fee_rate: 0.0006 }, false, '0.000'],
  [{ total_fee: 0 }, true, '0.000'],
  [{}, true, '--'],
])('the return of a run with %j is before fees: %s, which are %s', (run, isBefore, fees) => {
  const [result, , total] = figuresOf(run)
  expect(result?.label.endsWith('before_fees')).toBe(isBefore)
  expect(total?.value).toBe(fees)
})
