/*
 * Calls the formatters with numbers, texts and missing values and compares what they write. The
 * locale module is replaced, because the two short formats pick their units by language. Both
 * tests of these formats switch the language through one shared object, so each sets it before it
 * formats. The replacement has no `$tr`, which a test of `listOfTexts` would need as well.
 */
import { expect, test, vi } from 'vitest'
import {
  formatCompactAmount,
  formatCount,
  formatExactGain,
  formatFee,
  formatMoneyText,
  formatNumber,
  formatPercent,
  formatQuantity,
  formatSignedMoneyText,
  formatShortAmount,
  formatSignedPercent,
  formatTrimmedNumber,
  withUnit,
} from './format'

/**
 * `vi.mock` is lifted above the imports, so its factory can only use a variable that is lifted
 * too.
 */
const locale = vi.hoisted(() => ({ now: 'zh-Hans' }))
vi.mock('@/locale', () => ({ getCurrentLocale: () => locale.now }))

// The texts are written while this table is built, before any test runs, so a formatter that
// throws here stops the whole file.
test.each([
  ['grouped', formatNumber(1234567.891), '1,234,567.89'],
  ['a text', formatNumber('-1234.5', 0), '-1,235'],
  ['only the whole part grouped', formatNumber(0.1234567, 6), '0.123457'],
  ['rounded to zero', formatNumber(-0.004), '0.00'],
  ['without its sign', formatMoneyText(-1500, 0), '1,500'],
  ['a gain', formatSignedMoneyText(1234.5), '+1,234.50'],
  ['a loss', formatSignedMoneyText(-0.3), '-0.30'],
  ['neither', formatSignedMoneyText(0), '0.00'],
  ['an exact gain', formatExactGain(0.123456), '+0.1235'],
  ['an exact loss', formatExactGain(-1234.5), '-1,234.50'],
  ['exactly neither', formatExactGain(0), '0.00'],
  ['a share', formatPercent(-55), '-55.00%'],
  ['a fee', formatFee('-0.36000'), '0.36'],
  ['a tiny fee', formatFee(0.0000001234), '0.0000001234'],
  ['no fee', formatFee(0), '0.00'],
  ['a change too small for its digits', formatSignedPercent(0.001), '+0.00%'],
  ['trimmed', formatTrimmedNumber(12.5, 4), '12.5'],
  ['trimmed to a whole number', formatTrimmedNumber(100, 2), '100'],
  ['a whole number untrimmed', formatTrimmedNumber(100, 0), '100'],
  ['tiny', formatTrimmedNumber(0.0000001, 8), '0.0000001'],
  ['many coins', formatQuantity(650.123456789), '650.12'],
  ['few coins', formatQuantity('0.0000123456789'), '0.00001235'],
  ['with its unit', withUnit(formatNumber(5), ' USDT'), '5.00 USDT'],
  ['unknown, without a unit', withUnit(formatNumber(null), ' USDT'), '--'],
  ['a count', formatCount(1204.9), '1,204'],
])('%s: %s', (_, written, text) => expect(written).toBe(text))

// `Number('')` would be 0, so a blank text has to become NaN first; Infinity is a number but not
// finite.
test.each([null, undefined, '', 'soon', Number.NaN, Infinity])('%s is unknown, not zero', (value) => {
  expect([formatNumber(value), formatSignedPercent(value), formatCompactAmount(value)]).toEqual(
    Array(3).fill('--'),
  )
})

// 1500 is below the smallest Chinese unit, 10,000, and stays whole, while English has one from
// 1,000.
test.each([
  [12_345_678, '1234.57万', '12.35M'],
  [250_000_000, '2.50亿', '250.00M'],
  [2e9, '20.00亿', '2.00B'],
  [69e12, '69.00万亿', '69.00T'],
  [1500, '1500.00', '1.50K'],
  [987, '987.00', '987.00'],
  [-20_000, '-20000.00', '-20000.00'],
])('%s in short is %s in Chinese and %s in English', (value, chinese, english) => {
  locale.now = 'zh-Hans'
  expect(formatCompactAmount(value)).toBe(chinese)
  locale.now = 'en'
  expect(formatCompactAmount(value)).toBe(english)
})

// Digits depend on the shortened number: 98,765 is 9.8765万, below 10 and with a unit, so it keeps
// one decimal; as 98.765K it keeps none.
test.each([
  [0, '0', '0'],
  [-0.052, '-0.05', '-0.05'],
  [12.34, '+12.3', '+12.3'],
  [-159.4, '-159', '-159'],
  [1240, '+1240', '+1.2K'],
  [-98_765, '-9.9万', '-99K'],
  [null, '--', '--'],
])('%s in a small cell is %s in Chinese and %s in English', (value, chinese, english) => {
  locale.now = 'zh-Hans'
  expect(formatShortAmount(value)).toBe(chinese)
  locale.now = 'en'
  expect(formatShortAmount(value)).toBe(english)
})
