/*
 * Checks the menu's place on a screen of 375 by 667.
 */
import { expect, test } from 'vitest'
import { menuPlace } from './menuPlace'

// At x 360 the centred left edge would be 282, so it is capped at 375 - 156 - 16 = 203.
test.each([
  ['near the top, below the finger', 360, 100, { left: 203, top: 116 }],
  ['above the finger', 100, 400, { left: 22, top: 204 }],
  ['at the left edge', 5, 400, { left: 16, top: 204 }],
])('the menu stands %s', (_, x, y, place) => {
  expect(menuPlace({ x, y }, { left: 0, width: 375, height: 667, statusBarHeight: 44 })).toEqual(place)
})
