/*
 * Checks how profile members become the texts that screens show, and how addresses and phone
 * numbers are masked. The profile is passed in, so nothing stored is read.
 */
import { expect, test } from 'vitest'
import * as user from './userInfo'

// The id 0 counts, because just null and undefined become empty text. The text '1' doesn't count
// as verified, while the number 1 does.
test.each([
  [user.getNickname({ nickName: ' ', nickname: 'Ann' }), 'Ann'],
  [user.getPhone({ phone: 13800138000 }), '13800138000'],
  [user.getUserId({ id: 0 }), '0'],
  [user.getUserId({}), ''],
  [user.getAvatarUrl({ avatar: {} }), '/static/images/default-avatar.svg'],
  [user.getEmail({ email: ' ann@x.io ' }), 'ann@x.io'],
  [user.getEmail({ email: 'phone_13800138000@x.io' }), ''],
  [user.getEmail({ email: '8f3a@Phone.Torvane.app' }), ''],
  [user.getNotifyEmailState({ notify_email_masked: 'a***@x.io', notify_email_verified: '1' }), 'unverified'],
  [user.getNotifyEmailState({ notify_email_masked: 'a***@x.io', notify_email_verified: 1 }), 'ready'],
  [user.getNotifyEmailState({ notify_email_verified: true }), 'unset'],
])('reads the profile: %#', (found, expected) => expect(found).toBe(expected))

// A name of fewer than three characters shows its first one alone; showing two and the last would
// give away all of "ab".
test.each([
  ['abcde@x.io', 'ab***e@x.io'],
  ['ab@x.io', 'a***@x.io'],
  [' nobody ', 'nobody'],
  ['@x.io', '@x.io'],
])('masks the address %s as %s', (address, masked) => expect(user.maskEmail(address)).toBe(masked))

test.each([
  ['138 0013 8000', '138****8000'],
  ['123 456', '123456'],
])('masks the number %s as %s', (number, masked) => expect(user.maskPhone(number)).toBe(masked))
