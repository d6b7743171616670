/*
 * Checks that stepping leaves no binary noise and stays within its limits, and how commas are
 * read.
 */
import { expect, test } from 'vitest'
import { readDecimal, stepDecimal } from './decimalInput'

test.each([
  ['0.1', 0.2, 0, Infinity, '0.3'],
  ['1.2', 0.05, 0, Infinity, '1.25'],
  ['0.0004', -0.0001, 0, Infinity, '0.0003'],
  ['2', -1, 2, 50, '2'],
  ['50', 1, 2, 50, '50'],
  ['x', 1, 0, Infinity, '1'],
])('%s stepped by %f, from %f to %f, is %s', (text, by, min, max, next) =>
  expect(stepDecimal(text, by, min, max)).toBe(next),
)

// "1,000" fits the thousands pattern and loses its comma; "0,125" starts with 0, so its comma
// becomes the point.
test.each([
  ['0,', '0.'],
  ['0,125', '0.125'],
  [' 1,234.56 ', '1234.56'],
  ['1,000', '1000'],
  ['1.5', '1.5'],
])('%s is read as %s', (typed, text) => expect(readDecimal(typed)).toBe(text))
