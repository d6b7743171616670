/*
 * Runs made from raw rows go in pairs through the three comparisons: figures, settings and return
 * curves. Each test checks both the plain result and the case where one side is missing or equal.
 */
import { expect, test } from 'vitest'
import { readBacktest } from '@/strategy/backtest/record'
import { compareChart, compareFigures, differentSettings, type Pair } from './compareRuns'

const pairOf = (one: object, other: object) =>
  [one, other].map((run) => readBacktest({ status: 'completed', ...run })!) as unknown as Pair<
    NonNullable<ReturnType<typeof readBacktest>>
  >

test('of each figure the better one is marked: a smaller loss, but no number of trades', () => {
  const rows = compareFigures(
    pairOf(
      { total_return: 5, max_drawdown: 8, win_rate: 60, total_trades: 10, total_pnl: 1 },
      { total_return: 3, max_drawdown: 2, win_rate: 60, total_trades: 90 },
    ),
  )
  // Here 0 stands for the first run and 1 for the second, so a 0 is a win and not a missing
  // answer.
  const better = Object.fromEntries(rows.map((row) => [row.label, row.better]))
  // The win rates tie at 60, and the second run has no total_pnl, so neither row has a winner.
  expect(better).toMatchObject({
    strategy_backtest_return_before_fees: 0,
    strategy_backtest_history_pages_text10: null,
    strategy_detail_pages_text102: 1,
    index_index_pages_text5: null,
    strategy_backtest_history_pages_text12: null,
  })
})

test('only the settings that differ are named', () => {
  const run = { symbol: 'BTCUSDT', leverage: 5, reverse_position: false, run_days: '[1]' }
  const rows = differentSettings(pairOf(run, { ...run, leverage: 20, reverse_position: true }))
  expect(rows.map(({ sides }) => sides.map(({ value }) => value))).toEqual([
    ['5x', '20x'],
    ['否', '是'],
  ])
  expect(differentSettings(pairOf(run, run))).toEqual([])
})

const runOf = (...trades: [pnl: number, day: number][]) => ({
  init_cash: 100,
  trades: trades.map(([pnl, day]) => ({
    pnl,
    entry_time: `2024-05-0${day} 08:00`,
    exit_time: `2024-05-0${day} 09:00`,
  })),
})

test('both returns are drawn over the same time, each for as long as its run lasted', () => {
  const chart = compareChart(pairOf(runOf([5, 1], [5, 3]), runOf([-2, 2])))!
  // The five times are 08:00 and 09:00 on day 1, the same on day 2, and 09:00 on day 3. With 100
  // to start with, a profit of 5 is 5 percent.
  expect(chart.series.map((one) => one.kind === 'line' && one.values)).toEqual([
    [0, 5, 5, 5, 10],
    [null, null, 0, -2, null],
  ])
  expect(compareChart(pairOf(runOf([5, 1]), {}))).toBeNull()
})
