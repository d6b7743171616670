/*
 * Checks the ends and steps of the profit axis, and that both charts draw the same closed trades
 * in the same order.
 */
import { expect, test } from 'vitest'
import { readBacktest } from '@/strategy/backtest/record'
import { profitAxis, profitChart, returnChart } from './profitChart'

// For [0, 0] the room is its least, 1, so the step is 2 / 4 = 0.5 and the axis still has a height.
test.each([
  [[-5, 20], { min: -10, max: 30, step: 10 }],
  [[10], { min: 8, max: 12, step: 1 }],
  [[0, 0], { min: -1, max: 1, step: 0.5 }],
])('the axis of %j runs over %o', (values, axis) => expect(profitAxis(values)).toEqual(axis))

test('trades are drawn as they were closed, without those that are open or have no time', () => {
  const run = readBacktest({
    init_cash: 200,
    trades: [
      { pnl: 30, entry_time: '2024-05-01 08:00', exit_time: '2024-05-02 09:30' },
      { pnl: -10, entry_time: '2024-05-01 07:00', exit_time: '2024-05-01 08:00' },
      { pnl: 5, is_open: true },
      { pnl: 7, is_open: '0', exit_reason: 'signal' },
    ],
  })!
  const profits = profitChart(run)!
  expect(profits.series[0]).toMatchObject({ values: [-10, 30] })
  expect([0, 1].map(profits.label)).toEqual(['05-01\n08:00', '05-02\n09:30'])
  // The curve starts at 0. Of the initial 200, a loss of 10 is -5 percent, and the 30 after it
  // bring the sum to 20, or 10 percent.
  expect(returnChart(run)!.series[0]).toMatchObject({ values: [0, -5, 10] })
  expect(returnChart({ ...run, trades: [] })).toBeNull()
})
