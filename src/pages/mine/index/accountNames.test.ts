/*
 * Checks the masking of login names, including an address with nothing before the @ and a
 * five-character name, which stays whole.
 */
import { expect, test } from 'vitest'
import { maskLoginName } from './accountNames'

test.each([
  ['demo@torvane.app', 'de***@torvane.app'],
  ['ab@x.io', 'a***@x.io'],
  ['@x.io', '****@x.io'],
  ['13800138000', '138***00'],
  ['12345', '12345'],
])('the login name %s shows as %s', (name, shown) => expect(maskLoginName(name)).toBe(shown))
