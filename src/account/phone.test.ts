/*
 * Pins down how typed phone input becomes a national number, which problems are reported before
 * and after the country code is joined on, and what the joined form looks like. The problems are
 * compared as text keys, so no translation is involved.
 */
import { expect, test } from 'vitest'
import {
  areaCodeOptions,
  joinPhoneNumber,
  sanitizePhoneInput,
  validateJoinedPhone,
  validatePhoneNumber,
} from './phone'

// "8613800138000" has 13 digits, more than the 11 of a mainland number, so its 86 is dropped.
// "1234567" keeps its 1, since it has no plus and fits into 15 digits.
test.each([
  ['+86', '+86 138-0013-8000', '13800138000'],
  ['+86', '8613800138000', '13800138000'],
  ['+86', '138-0013-8000-12', '13800138000'],
  ['+44', '+44 7700 900123', '7700900123'],
  ['+1', '1234567', '1234567'],
  ['+44', '1234567890123456', '123456789012345'],
])('with %s, "%s" is the number %s', (areaCode, input, number) => {
  expect(sanitizePhoneInput(areaCode, input)).toBe(number)
})

const [NONE, MAINLAND, OTHER] = [1, 2, 3].map((text) => `utils_phone_utils_text${text}`)

// Blanks are trimmed at the ends only, so "12 345" fails.
test.each([
  ['+86', ' 13800138000 ', ''],
  ['+86', '12800138000', MAINLAND],
  ['+86', '1380013800', MAINLAND],
  ['+86', ' ', NONE],
  ['+44', '12345', ''],
  ['+44', '1234', OTHER],
  ['+44', '12 345', OTHER],
  ['+44', '1234567890123456', OTHER],
])('with %s, "%s" has the problem "%s"', (areaCode, phone, problem) => {
  expect(validatePhoneNumber(areaCode, phone)).toBe(problem)
})

// Without its plus even a valid mainland number is refused, and "+1234" is one digit short of
// five.
test.each([
  ['+8613800138000', ''],
  ['+8612800138000', MAINLAND],
  ['+447700900123', ''],
  ['13800138000', OTHER],
  ['+1234', OTHER],
])('the kept number %s has the problem "%s"', (phone, problem) => {
  expect(validateJoinedPhone(phone)).toBe(problem)
})

test('the service gets the number with its country, or nothing', () => {
  expect(joinPhoneNumber('+86', ' 13800138000 ')).toBe('+8613800138000')
  expect(joinPhoneNumber('+86', ' ')).toBe('')
  expect(areaCodeOptions[0]).toMatchObject({ code: '+86', flag: '🇨🇳' })
})
