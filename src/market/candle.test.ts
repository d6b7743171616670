/*
 * Checks how candles of different shapes are read and how two lists of bars merge.
 */
import { expect, test } from 'vitest'
import { mergeBars, normalizeCandle } from './candle'

// The first time is above 1e12, so it is taken as milliseconds. Its high of 0 gives way to the
// open, 10, and is then raised to the close, 11.
test.each([
  [
    [1_700_000_040_123, '10', 0, '9', 11, 5],
    { time: 1_700_000_040, open: 10, high: 11, low: 9, close: 11, volume: 5 },
  ],
  [{ k: { t: 60, o: 2, h: 3, l: 1, c: 2 } }, { time: 60, open: 2, high: 3, low: 1, close: 2, volume: 0 }],
  [{ open: 2 }, null],
  [null, null],
])('the candle %j', (given, expected) => {
  expect(normalizeCandle(given)).toEqual(expected)
})

const bar = (time: number, close: number) => ({ time, open: 1, high: 9, low: 1, close, volume: 1 })

test('of bars that begin together the newer one stands, wherever it is', () => {
  const held = [bar(60, 1), bar(120, 2), bar(180, 3)]
  expect(mergeBars(held, [bar(120, 9), bar(240, 4)]).map(({ close }) => close)).toEqual([1, 9, 3, 4])
})
