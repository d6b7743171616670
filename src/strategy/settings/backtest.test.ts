/*
 * Checks both directions between a backtest's form and the service's fields, and how times are
 * written. A form may be partial: what it lacks either gets a default or stays out of the body.
 */
import { expect, test, vi } from 'vitest'
import { buildBacktestPayload, formatBacktestTime, normalizeBacktestForm } from './backtest'

test('a backtest runs over candles unless a range is asked for', () => {
  expect(buildBacktestPayload({ feeRate: '0.1', startTime: '08:45' })).toMatchObject({
    init_cash: 500,
    fee_rate: 0,
    backtest_mode: 'kline_count',
    kline_count: 500,
    engine: 'pine',
    run_time_start: '08:45',
  })
  // The range has an end but no start: 08:45 is the start of the daily trading hours and must not
  // turn into `start_time`. The unreadable cash falls back to 500.
  const ranged = buildBacktestPayload({
    backtestMode: 'time',
    startTime: '08:45',
    klineCount: '300',
    initCash: 'x',
    backtestEnd: new Date(2024, 4, 1, 9, 30).getTime(),
  })
  expect(ranged).toMatchObject({
    backtest_mode: 'time_range',
    end_time: '2024-05-01T09:30:00',
    init_cash: 500,
  })
  expect(ranged).not.toHaveProperty('start_time')
  expect(ranged).not.toHaveProperty('kline_count')
  expect(ranged).not.toHaveProperty('name')
})

test('times go in local time without a zone', () => {
  vi.stubEnv('TZ', 'Asia/Shanghai')
  expect(formatBacktestTime(Date.UTC(2024, 4, 1))).toBe('2024-05-01T08:00:00')
  // The same moment in seconds gives the same text.
  expect(formatBacktestTime(Date.UTC(2024, 4, 1) / 1000)).toBe('2024-05-01T08:00:00')
  expect(formatBacktestTime('2024-05-01 09:30')).toBe('2024-05-01T09:30:00')
  expect(formatBacktestTime('')).toBeUndefined()
  vi.unstubAllEnvs()
})

test('an earlier backtest fills the form again', () => {
  const form = normalizeBacktestForm({
    data: {
      backtest_mode: 'time_range',
      start_time: 1714521600,
      run_time_start: '8:5',
      fee_rate: 0.0005,
      init_cash: '1000',
      kline_count: 300,
    },
  })
  // Seconds become milliseconds, 8:5 gets its zeros, and fields that the reply lacks are left out.
  expect(form).toEqual({
    backtestMode: 'time',
    backtestStart: 1714521600000,
    startTime: '08:05',
    feeRate: '0.0005',
    initCash: '1000',
    klineCount: '300',
  })
  expect(normalizeBacktestForm({ data: null })).toEqual({})
})
