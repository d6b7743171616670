/*
 * Checks where the floating button rests, tucks in and comes out again. In this frame x may run
 * from 16 to 299 (375 - 60 - 16) and y from 36 (20 + 16) to 497 (667 - 60 - 110).
 */
import { expect, test } from 'vitest'
import { leftOf, releasePlace, restorePlace } from './assistantPlace'

const frame = { width: 375, height: 667, statusBarHeight: 20 }
const at = (x: number, y = 300) => restorePlace({ x, y }, frame)

// The rows sit on both sides of the limits: the button tucks in up to 44 (16 + 28) and from 271
// (299 - 28). Tucked in on the right it shows at 355, which is 375 - 20.
test.each([
  [30, 0, 16],
  [44, 0, 16],
  [45, 45, 45],
  [270, 270, 270],
  [271, 355, 299],
  [290, 355, 299],
])('released at %i the button shows at %i, and out again at %i', (x, shown, back) => {
  const place = releasePlace(at(x), frame)
  expect(leftOf(place, frame)).toBe(shown)
  expect(leftOf({ ...place, collapsed: false }, frame)).toBe(back)
})

test.each([
  [undefined, { x: 299, y: 469, collapsed: true, edgeSide: 'right' }],
  ['somewhere', { x: 299, y: 469, collapsed: true, edgeSide: 'right' }],
  [
    { x: 200, y: 300 },
    { x: 200, y: 300, collapsed: false, edgeSide: 'right' },
  ],
  [
    { x: 900, y: -5, collapsed: 1, edgeSide: 'left' },
    { x: 16, y: 36, collapsed: true, edgeSide: 'left' },
  ],
  [
    { x: null, y: 9999, edgeSide: 'top' },
    { x: 299, y: 497, collapsed: true, edgeSide: 'right' },
  ],
])('the kept place %o is read as %o', (kept, place) => {
  expect(restorePlace(kept, frame)).toEqual(place)
})
