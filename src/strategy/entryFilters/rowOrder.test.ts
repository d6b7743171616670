/*
 * Checks moving a row within a list, and turning a dragged distance into the place where the row
 * lands.
 */
import { expect, test } from 'vitest'
import { moveRow, placeAfter } from './rowOrder'

test.each([
  [0, 2, [1, 2, 0, 3]],
  [3, 1, [0, 3, 1, 2]],
  [2, 2, [0, 1, 2, 3]],
])('row %i moved to place %i: %j', (from, to, order) =>
  expect(moveRow([0, 1, 2, 3], from, to)).toEqual(order),
)

// The rows' middles lie at 30, 90, 180 and 270, so row 0, whose bottom is at 60, must move more
// than 30 px.
test.each([
  [0, 0, 0],
  [0, 29, 0],
  [0, 31, 1],
  [0, 500, 3],
  [3, -55, 3],
  [3, -130, 2],
  [3, -155, 1],
])('row %i dragged by %i px comes to place %i', (from, distance, place) => {
  // The third row is open.
  const rows = [60, 60, 120, 60].map((height, at, all) => ({
    height,
    top: all.slice(0, at).reduce((sum, above) => sum + above, 0),
  }))
  expect(placeAfter(rows, from, distance)).toBe(place)
})
