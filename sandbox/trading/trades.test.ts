/*
 * Checks by which reasons the trades of tradesBetween end in each exit mode, and that they don't
 * overlap.
 */
import { expect, test } from 'vitest'
import { DAY } from '../market/series.ts'
import { DEFAULT_SETTINGS, planOf } from '../strategies/settings.ts'
import { tradesBetween } from './trades.ts'

const NOW = Date.UTC(2027, 0, 2) / 1000

test.each([
  ['only at its exits', 'exchange_tpsl', ['stop_loss', 'take_profit']],
  ['at its exits or on a signal', 'signal_close', ['signal', 'stop_loss', 'take_profit']],
])('a strategy closes positions %s, one after the other', (_, exit_execution_mode, reasons) => {
  const plan = planOf('7', { ...DEFAULT_SETTINGS, exit_execution_mode }, null)
  const trades = tradesBetween(plan, NOW - 60 * DAY, NOW)
  expect([...new Set(trades.map((trade) => trade.endedBy))].sort()).toEqual(reasons)
  expect(trades.length).toBeGreaterThan(60)
  // A trade may begin in the second the previous one ends. Signal trades keep apart because wait
  // and length together stay below one slot.
  const overlapping = trades.filter((trade, i) => i > 0 && trade.entryTime < trades[i - 1]!.exitTime)
  expect(overlapping).toEqual([])
})
