/*
 * Checks how readBacktest turns the service's loosely written rows into a run's status, figures
 * and trades.
 */
import { expect, test } from 'vitest'
import { readBacktest } from './record'

test.each([
  ['pending', 'pending', null],
  [' Running', 'running', null],
  ['failed', 'failed', null],
  ['completed', 'done', 0],
])('a run that is "%s" counts as %s, and its return is %s', (status, known, totalReturn) => {
  // Each row sends a return of 0, but only a finished run keeps it. The drawdown is null even
  // then, because the row has none.
  expect(readBacktest({ status, total_return: 0 })).toMatchObject({
    status: known,
    figures: { totalReturn, maxDrawdown: null },
  })
})

// The flag outranks the status, and "open" or "holding" outranks an exit time. Failing all these,
// a missing exit time means open.
test.each([
  [{ is_open: '0', status: 'open' }, false],
  [{ isOpen: 1, exit_time: '2024-05-01 09:30' }, true],
  [{ status: 'open', exit_time: '2024-05-01 09:30' }, true],
  [{ exit_reason: 'holding', exit_time: '2024-05-01 09:30' }, true],
  [{ exit_reason: 'signal' }, true],
  [{ exit_reason: 'signal', exitTime: '2024-05-01 09:30' }, false],
])('of a trade with %o the position is open: %s', (trade, isOpen) =>
  expect(readBacktest({ trades: [trade] })?.trades[0]).toMatchObject({ isOpen }),
)

test('a trade has the leverage of its run where it names none', () => {
  // Only a missing leverage falls back to the run's; a 0 is a value of its own and becomes 1.
  const trades = [{}, { leverage: 5 }, { leverage: 0 }]
  const levers = (run: object) => readBacktest({ ...run, trades })?.trades.map(({ leverage }) => leverage)
  expect(levers({ leverage: '20' })).toEqual([20, 5, 1])
  expect(levers({})).toEqual([1, 5, 1])
})
