/*
 * Checks the window arithmetic on plain numbers, with no chart involved. Clamping and percentages
 * give whole windows at once, while a pan or pinch gives fractional ends that wholeWindow or
 * keepInside then settles on the axis.
 */
import { expect, test } from 'vitest'
import { clampZoomWindow, keepInside, panView, pinchView, readZoomWindow, wholeWindow } from './window'

test.each([
  ['more than there is', [100, -5, 200, 13], { start: 0, end: 99 }],
  ['fewer points than the least', [8, 3, 1, 13], { start: 0, end: 7 }],
  ['a single point', [1, 0, 1, 13], { start: 0, end: 0 }],
  ['parts of points', [510, 100.4, 3.8, 13], { start: 100, end: 112 }],
  ['points beyond the end', [510, 505, 16, 13], { start: 494, end: 509 }],
  ['too narrow, at the end', [100, 98, 3, 13], { start: 87, end: 99 }],
])('a window of %s is brought inside the axis', (_, [total, start, count, least], window) =>
  expect(clampZoomWindow(total!, start!, count!, least!)).toEqual(window),
)

test('a window may be given in percent of the axis', () => {
  expect(readZoomWindow(101, { from: 50, to: 100 })).toEqual({ start: 50, end: 100 })
  expect(readZoomWindow(30)).toEqual({ start: 0, end: 29 })
})

/**
 * Forty points on 320 px make 8 px per point. A drag of 36 px is therefore 4.5 points: start
 * becomes 35.5, which rounds up to 36.
 */
const view = { start: 40, end: 79, width: 320, inset: true }
const pair = (left: number, right: number) => [
  { x: left, y: 50 },
  { x: right, y: 50 },
]

test('a drag to the right shows earlier points, followed to the pixel and told in whole points', () => {
  const moved = panView(view, 36)
  expect(moved.start).toBe(35.5)
  expect(wholeWindow(moved, 100, 13)).toEqual({ start: 36, end: 75 })
  expect(keepInside(panView(view, 2000), 100)).toMatchObject({ start: 0, end: 39 })
})

test('a pinch keeps the points under the fingers, within its limits', () => {
  // The fingers' distance doubles, so 40 points become 20. Their midpoint at 160 px was 20 points
  // from the left and is now 10, which moves start from 40 to 50.
  const zoomed = pinchView(view, pair(120, 200), pair(80, 240), 100, 13)
  expect(wholeWindow(zoomed, 100, 13)).toEqual({ start: 50, end: 69 })

  const atTheEdge = pinchView(view, pair(240, 320), pair(160, 320), 100, 13)
  expect(atTheEdge.end).toBe(79)

  // Closing from 300 px to 1 px would ask for 6000 points; the fivefold limit stops at 100.
  const wide = pinchView({ ...view, start: 480, end: 499 }, pair(0, 300), pair(149, 150), 2000, 13)
  expect(wide.end - wide.start + 1).toBe(100)
  const narrow = pinchView(view, pair(150, 160), pair(0, 320), 100, 13)
  expect(narrow.end - narrow.start + 1).toBe(13)
})
