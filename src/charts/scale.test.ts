/*
 * Checks the steps from values to a labelled axis: the ends of a scale, the round figures between
 * them and how many points share a label. The expected numbers depend on the room that each kind
 * of series gets, so a change there shows up here.
 */
import { expect, test } from 'vitest'
import { layoutOf } from './layout'
import { labelStep, scaleAround, ticksBetween } from './scale'

const candles = { kind: 'candles' } as const
const line = { kind: 'line' } as const
const volume = { kind: 'columns', tone: 'candle' } as const

// The span of 10 gets 2.2 of room on both sides, giving 97.8 to 112.2. The plot runs from 18 to
// 274 px, so 108 stands at 18 + 4.2 / 14.4 * 256.
test('candles have room around them: a price of 108 between 100 and 110 stands 92.67 px down of 400', () => {
  const [low, high] = scaleAround(100, 110, candles, {})
  const value = { count: 0, label: String, series: [{ kind: 'candles', bars: [] }] } as const
  const { top, bottom } = layoutOf(value, 320, 400, () => 0).main
  expect(top + ((high - 108) / (high - low)) * (bottom - top)).toBeCloseTo(92.67, 2)
})

// Equal values borrow a span: 100 * 0.2 = 20, of which 0.08 is 1.6 on each side. Zeros borrow a
// span of 1.
test.each([
  ['columns stand on zero', scaleAround(20, 100, volume, {}), [0, 135]],
  ['columns of nothing lie on the ground', scaleAround(0, 0, volume, {}), [0, 0.35]],
  ['losses hang from zero', scaleAround(-50, -10, line, { zero: true }), [-54, 0]],
  ['a fixed end stays', scaleAround(-5, 5, line, { min: -20, max: 10 }), [-20, 10]],
  ['equal values keep some height', scaleAround(100, 100, line, {}), [98.4, 101.6]],
  ['nothing but zeros too', scaleAround(0, 0, line, {}), [-0.08, 0.08]],
])('%s', (_, [low, high], [wantedLow, wantedHigh]) => {
  expect(low).toBeCloseTo(wantedLow!)
  expect(high).toBeCloseTo(wantedHigh!)
})

// From -0.65 to 0.45 the step of 1 would leave only the 0, so it is refined to 0.5. A fixed step
// ignores the wanted number, hence seven figures instead of four.
test.each([
  [0, 1, 4, undefined, [0, 0.5, 1]],
  [0.08, 0.42, 4, undefined, [0.1, 0.2, 0.3, 0.4]],
  [64_500, 65_900, 4, undefined, [64_500, 65_000, 65_500]],
  [-0.65, 0.45, 2, undefined, [-0.5, 0]],
  [-20, 10, 4, 5, [-20, -15, -10, -5, 0, 5, 10]],
])('figures between %d and %d are round', (low, high, wanted, step, ticks) =>
  expect(ticksBetween(low, high, wanted, step)).toEqual(ticks),
)

// A slot of 24 px needs 50 / 24 = 2.08 points per label, which goes up to the next power of two,
// 4.
test('labels double or halve, so that a pinch moves none of those that stay', () => {
  expect([50, 26, 24, 3].map((slot) => labelStep(50, slot))).toEqual([1, 2, 4, 32])
})
