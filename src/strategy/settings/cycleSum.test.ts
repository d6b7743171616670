/*
 * Checks what a martingale puts in at a start: the text of the sum, the amount in USDT if one is
 * certain, and the note below it.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { startSum, type Cycle } from './cycleSum'

beforeAll(() => applyAppLocale('en'))

const entries: Cycle = { costs: [15, 80, 300], isShare: false }
const shares: Cycle = { costs: ['1', '0.6', '2.1'], isShare: true }

// Only a sum above the cap counts as capped: 395 at a cap of 395 passes. Shares need the account:
// 3.7% of 10,000 are 370, above 120.
test.each<[Cycle, number | null, string, number | null, string?]>([
  [entries, null, '395 USDT · 5x', 395],
  [{ ...entries, cap: '395' }, null, '395 USDT · 5x', 395],
  [{ ...entries, cap: '120' }, null, '120 USDT · 5x', null, '395'],
  [shares, 10_000, '3.7% ≈ 370.00 USDT · 5x', null],
  [{ ...shares, cap: 120 }, 10_000, '120 USDT · 5x', null, '370'],
  [{ ...shares, cap: 120 }, null, '3.7% ≈ -- · 5x', null],
])('with %j and an account of %s, at most %s go in', (cycle, equity, sum, usdt, wanted) => {
  const note = wanted
    ? `The entries come to ${wanted} USDT, above the limit of 120 USDT: no position opens.`
    : 'Tested only at 3x, so losses can be larger'
  expect(startSum(cycle, equity, { leverage: '5', tested: '3x' })).toMatchObject({ sum, usdt, note })
})
