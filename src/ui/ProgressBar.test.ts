/*
 * Percentages round down and stay within 0 and 100; 29 of 100 catches binary rounding, as 0.29 *
 * 100 falls just below 29.
 */
import { expect, test } from 'vitest'
import { percentOf } from './ProgressBar.vue'

test.each([
  [2_500_000, 10_000_000, 25],
  [9_999_999, 10_000_000, 99],
  [10_000_000, 10_000_000, 100],
  [15_000_000, 10_000_000, 100],
  [29, 100, 29],
  [-3, 10, 0],
  [5, 0, 0],
])('%d of %d is %d percent: 100 only once all is reached', (value, target, percent) =>
  expect(percentOf(value, target)).toBe(percent),
)
