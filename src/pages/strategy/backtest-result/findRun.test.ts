/*
 * Checks when the run kept last may fill in what an address leaves out.
 */
import { expect, test } from 'vitest'
import { readBacktest } from '@/strategy/backtest/record'
import { findRun } from './findRun'

const last = readBacktest({ id: 51, strategy_id: 7, strategy_name: 'Trend', status: 'pending' })

// Another backtestId rules out the kept run as a whole, so the third name comes from the address
// alone. A bare id names the strategy.
test.each([
  [{}, ['7', '51', 'Trend'], true],
  [{ strategyId: '7', backtestId: '51' }, ['7', '51', 'Trend'], true],
  [{ strategyId: '7', backtestId: '50', name: 'Grid' }, ['7', '50', 'Grid'], false],
  [{ id: '8' }, ['8', '', ''], false],
])('the address with %o means the run %j', (query, run, isKept) => {
  const { named, kept } = findRun(query, last)
  expect([named.strategyId, named.backtestId, named.strategyName]).toEqual(run)
  expect(kept).toBe(isKept ? last : null)
})
