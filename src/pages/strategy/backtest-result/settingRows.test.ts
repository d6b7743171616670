/*
 * Reads raw runs and checks the values of their setting rows: how times are taken, what stands for
 * an unknown setting, and which rows a martingale has.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { formatBacktestCreatedAt } from '@/strategy/backtest/backtestTexts'
import { readBacktest } from '@/strategy/backtest/record'
import { buildBacktestParamRows } from './settingRows'

const valuesOf = (run: object) => buildBacktestParamRows(readBacktest(run)!).map(({ value }) => value)

afterEach(() => vi.unstubAllEnvs())

test('a run was started at a time in UTC, and covers times of the clock', () => {
  vi.stubEnv('TZ', 'Asia/Shanghai')
  const time = '2024-05-01 01:30:00'
  // The start of a run moves by the eight hours from UTC to Shanghai, while the tested range below
  // keeps the hours it was given.
  expect(formatBacktestCreatedAt(time)).toBe('2024-05-01 09:30:00')
  expect(formatBacktestCreatedAt('')).toBe('--')
  const range = { backtest_mode: 'time_range', start_time: time, end_time: '2024-05-02 01:30:00' }
  expect(valuesOf(range)).toContain('2024-05-01 01:30:00 ~ 2024-05-02 01:30:00')
})

test('what a run doesn’t say of its settings is unknown, not 0', () => {
  // The set folds equal values, so this holds only if every row says "--".
  expect(new Set(valuesOf({}))).toEqual(new Set(['--']))
  expect(valuesOf({ backtest_mode: 'kline_count', kline_count: 500, fee_rate: 0 })).toEqual(
    expect.arrayContaining(['500', '0%']),
  )
})

test('a martingale names no single order, and its steps only where the run does', () => {
  const run = { engine: 'martingale', symbol: 'BTC/USDT', leverage: 5, initial_margin: 100, stop_loss_pct: 3 }
  expect(valuesOf(run)).toEqual(expect.arrayContaining(['BTC/USDT', '5x']))
  expect(valuesOf(run).join()).not.toMatch(/100|3%/)
  const config = { batch_generation: { costs: [10, 20] }, add_thresholds_pct: [2], stop_loss_pct: 5 }
  // The rows without a config come first in both lists, so what is left after cutting them off is
  // the steps. The costs 10 and 20 add up to the 30 USDT of the first one.
  const steps = valuesOf({ ...run, martingale_config: config }).slice(valuesOf(run).length)
  expect(steps).toEqual(['30 USDT', '固定金额', '10 USDT / 20 USDT', '2%', '--', '5%', '不限'])
})
