import { afterEach, expect, test, vi } from 'vitest'
import { formatBacktestCreatedAt } from '@/strategy/backtest/backtestTexts'
import { readBacktest } from '@/strategy/backtest/record'
import { buildBacktestParamRows } from './settingRows'

const valuesOf = (run: object) => buildBacktestParamRows(readBacktest(run)!).map(({ value }) => value)

afterEach(() => vi.unstubAllEnvs())

test('a run was started at a time in UTC, and covers times of the clock', () => {
  vi.stubEnv('TZ', 'Asia/Shanghai')
  const time = '2024-05-01 01:30:00'
  expect(formatBacktestCreatedAt(time)).toBe('2024-05-01 09:30:00')
  expect(formatBacktestCreatedAt('')).toBe('--')
  const range = { backtest_mode: 'time_range', start_time: time, end_time: '2024-05-02 01:30:00' }
  expect(valuesOf(range)).toContain('2024-05-01 01:30:00 ~ 2024-05-02 01:30:00')
})

test('what a run doesn’t say of its settings is unknown, not 0', () => {
  expect(new Set(valuesOf({}))).toEqual(new Set(['--']))
  expect(valuesOf({ backtest_mode: 'kline_count', kline_count: 500, fee_rate: 0 })).toEqual(
    expect.arrayContaining(['500', '0%']),
  )
})
