import { expect, test } from 'vitest'
import { knobAt, SEGMENTS } from './gauge'

test.each([
  [0, 'the left end', 48.58, 82.01],
  [50, 'the top', 120, 32],
  [100, 'the right end', 191.42, 82.01],
  [130, 'the right end', 191.42, 82.01],
  [-4, 'the left end', 48.58, 82.01],
])('%d puts the knob at %s', (value, _, x, y) => {
  const knob = knobAt(value)
  expect([knob.x, knob.y].map((length) => Number(length.toFixed(2)))).toEqual([x, y])
})

test('the five colours reach from one end to the other', () => {
  expect(SEGMENTS).toHaveLength(5)
  expect(SEGMENTS[0]!.path).toMatch(/^M48\.58 82\.01/)
  expect(SEGMENTS[4]!.path).toMatch(/191\.42 82\.01$/)
})
