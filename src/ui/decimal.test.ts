/*
 * Checks arithmetic on decimal texts, where binary numbers would bring noise such as
 * 0.30000000000000004 or lose digits. Each table pairs an input with the exact text expected,
 * including what happens to input that can't be read.
 */
import { expect, test } from 'vitest'
import {
  decimalText,
  formatDecimal,
  movePoint,
  percentTextToRatio,
  ratioTextToPercent,
  readDecimal,
  stepDecimal,
  sumDecimals,
} from './decimal'

// A step past a limit stays at the limit, and an unreadable text counts as 0.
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

// A comma after a lone 0 is a decimal point, while in '1,000' it separates thousands.
test.each([
  ['0,', '0.'],
  ['0,125', '0.125'],
  [' 1,234.56 ', '1234.56'],
  ['1,000', '1000'],
  ['1.5', '1.5'],
])('%s is read as %s', (typed, text) => expect(readDecimal(typed)).toBe(text))

// One empty or unreadable value makes the whole sum null, as does an empty list.
test.each([
  [['0.1', '0.2'], '0.3'],
  [['12345678901234567.12', '0.000000001'], '12345678901234567.120000001'],
  [['-1.5', 1, '0.25'], '-0.25'],
  [['5', '7'], '12'],
  [['1', ''], null],
  [['1', 'many'], null],
  [[], null],
])('the sum of %j is %s', (values, sum) => expect(sumDecimals(values)).toBe(sum))

// A negative `places` moves the point to the left. Signed texts and those with a comma come back
// unchanged.
test.each([
  ['0.07', 2, '7'],
  ['007', -2, '0.07'],
  ['7', -2, '0.07'],
  ['.5', -2, '0.005'],
  ['12.', -2, '0.12'],
  ['0.00', 2, '0'],
  ['-5', -2, '-5'],
  ['1,5', 2, '1,5'],
  ['', 2, ''],
])('%s by %i is %s', (text, places, moved) => expect(movePoint(text, places)).toBe(moved))

// The way back gives the plain form, not what was typed: '007' returns as '7' and '0.10' as '0.1'.
test.each([
  ['12.5', '0.125', '12.5'],
  ['007', '0.07', '7'],
  ['1.5', '0.015', '1.5'],
  ['0.5', '0.005', '0.5'],
  ['100', '1', '100'],
  ['0.10', '0.001', '0.1'],
  ['0', '0', '0'],
])('%s percent is %s on the wire, and %s again', (percent, ratio, shown) => {
  expect(percentTextToRatio(percent)).toBe(ratio)
  expect(ratioTextToPercent(ratio)).toBe(shown)
})

test.each([
  [100, '100'],
  ['12.50', '12.5'],
  [0.1 + 0.2, '0.3'],
  [0.0000001, '0.0000001'],
  [1.005, '1.005'],
  ['', ''],
  ['x', ''],
])('%j loses its noise and the zeros at its end, and nothing else: "%s"', (value, text) => {
  expect(formatDecimal(value, 8)).toBe(text)
  // `decimalText` may give no text for unreadable input, where `formatDecimal` gives an empty one.
  expect(decimalText(value) ?? '').toBe(text)
})
