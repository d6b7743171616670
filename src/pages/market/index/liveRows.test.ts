/*
 * Tries the live rows at a row height of 46: a height of 600 shows 14 rows, and four more on
 * either side make 22.
 */
import { expect, test } from 'vitest'
import { liveRows } from './liveRows'

test.each([
  ['at the top', 0, 600, 120, [0, 22]],
  ['in the middle', 4600, 600, 120, [96, 118]],
  ['at the end', 5290, 600, 120, [98, 120]],
  ['pulled down past the top', -90, 600, 120, [0, 22]],
  ['on a very high screen', 4600, 2000, 120, [80, 120]],
  ['without rows', 0, 600, 0, [0, 1]],
] as const)('the live rows %s', (_, top, height, count, [start, end]) =>
  expect(liveRows({ top, height, rowHeight: 46, count })).toEqual({ start, end }),
)
