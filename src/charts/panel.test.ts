/*
 * Checks the text and the placing of panels, with expected numbers that follow from a margin of 12
 * px.
 */
import { expect, test } from 'vitest'
import { formatSignedTooltipValue, placeAway, placeBeside } from './panel'

// The sign is taken before rounding, hence "+0" for 0.00004.
test.each([
  [12.5, '+12.5'],
  [-3, '-3'],
  [0, '0'],
  [0.00004, '+0'],
  [-1.23455, '-1.2346'],
  [null, '--'],
  [NaN, '--'],
])('%s reads %s', (value, text) => expect(formatSignedTooltipValue(value)).toBe(text))

const chart = { width: 320, height: 400 }

// The middle, 160 of 320, counts as the right half. In a chart of 150 px the far side would be 150
// - 170 - 12 = -32, so the margin wins.
test('the panel of a bar stands on the half without the finger, inside the chart', () => {
  const panel = { width: 170, height: 180 }
  expect(placeAway({ x: 160, y: 200 }, panel, chart)).toEqual({ x: 12, y: 128 })
  expect(placeAway({ x: 159, y: 10 }, panel, chart)).toEqual({ x: 138, y: 12 })
  expect(placeAway({ x: 20, y: 390 }, panel, { width: 150, height: 400 })).toEqual({ x: 12, y: 208 })
})

test('the panel of a point stands right of it, and left of it near the edge', () => {
  const panel = { width: 100, height: 40 }
  expect(placeBeside({ x: 100, y: 200 }, panel, chart)).toEqual({ x: 112, y: 180 })
  // The right side would need 300 + 100 + 24 = 424 px of 320, so x becomes 300 - 100 - 12 = 188.
  expect(placeBeside({ x: 300, y: 5 }, panel, chart)).toEqual({ x: 188, y: 12 })
  expect(placeBeside({ x: 90, y: 399 }, panel, { width: 150, height: 400 })).toEqual({ x: 12, y: 348 })
})
