/*
 * Checks the sums that turn a scroll position into a thumb and a dragged thumb back into a
 * position.
 */
import { expect, test } from 'vitest'
import { scrollTopAt, thumbOf } from './scrollThumb'

// 400 of 4000 gives a thumb of 40 and 360 to travel; 1800 of 3600 is half of that, 180.
test.each([
  ['a tenth in sight', 1800, 400, 4000, { size: 40, travel: 360, offset: 180 }],
  ['a third in sight', 300, 300, 900, { size: 100, travel: 200, offset: 100 }],
  ['a long text: still to grasp', 0, 400, 20_000, { size: 32, travel: 368, offset: 0 }],
  ['pulled past the end', 3700, 400, 4000, { size: 40, travel: 360, offset: 360 }],
  ['a text that fits', 0, 400, 402, null],
  ['nothing measured yet', 0, 0, 4000, null],
])('the thumb of %s', (_, top, height, content, thumb) => {
  expect(thumbOf({ top, height, content })).toEqual(thumb)
})

test('a dragged thumb scrolls as far, and not past the ends', () => {
  const view = { top: 0, height: 400, content: 4000 }
  expect([-50, 180, 360, 999].map((offset) => scrollTopAt(offset, view))).toEqual([0, 1800, 3600, 3600])
})
