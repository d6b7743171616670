/*
 * Feeds raw replies and errors of the service to the functions that read them, and checks what
 * becomes of missing, empty and malformed fields. The readers need no setup, but error texts
 * depend on the language, which has to be applied first.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { findBitgetAccounts, findBitgetAuthorizations, normalizePositionActions } from './account'
import { describeBitgetError } from './errors'

test('accounts: rows without an id are dropped, and only a plain no makes one inactive', () => {
  // In the second row the null gives way to the other spelling, `isActive`. The third says nothing
  // about it and counts as active. A missing venue reads "bitget".
  const items = [
    { id: 7, is_active: 'disabled' },
    { credential_id: 'c', is_active: null, isActive: false, venue: ' BITGET ' },
    { credentialId: 'd', label: ' Main ' },
    { label: 'nothing behind it' },
  ]
  const accounts = findBitgetAccounts({ items })
  expect(
    accounts?.map(({ credentialId, label, venue, isActive }) => [credentialId, label, venue, isActive]),
  ).toEqual([
    ['7', '', 'bitget', false],
    ['c', '', 'bitget', false],
    ['d', 'Main', 'bitget', true],
  ])
  // Null, not an empty list: the user may have accounts that this reply doesn't tell of.
  expect(findBitgetAccounts('nothing')).toBeNull()
})

test('an authorisation may have run out, but never at the beginning of time', () => {
  // A time of 0 becomes null, but the remaining seconds keep their sign, as -5 says that the time
  // is up. The plain `id` doesn't stand in for `auth_id`.
  const rows = [
    { id: 9, auth_id: 'a', expires_at_ms: 0, created_at_ms: '1700000000000', remaining_seconds: -5 },
  ]
  expect(findBitgetAuthorizations({ authorizations: rows })).toMatchObject([
    {
      authId: 'a',
      credentialId: '',
      expiresAtMs: null,
      createdAtMs: 1_700_000_000_000,
      remainingSeconds: -5,
    },
  ])
})

test('one malformed action spoils the catalogue', () => {
  const close = { action: 'close', state: ' ok ', warnings: 'Slow', extra: 1 }
  // The cleaned members are written over the copied row, so " ok " becomes "ok" while `extra`
  // stays. A single warning becomes a list.
  expect(normalizePositionActions([close])).toEqual([
    { action: 'close', label: 'close', state: 'ok', warnings: ['Slow'], extra: 1 },
  ])
  // The second action has no state, so the good one before it is lost too.
  expect(normalizePositionActions([close, { action: 'flip' }])).toEqual([])
})

const quota = { reason: 'QUOTA_EXCEEDED', kind: 'instances', limit: 3, current: 3, remaining: 0 }

// The quota is found at either depth of `data`. A null or empty number is left out rather than
// shown as 0. For an unknown reason the message comes first, then the code.
test.each([
  [{ data: { data: quota } }, 'Quota exceeded (strategy instances, current 3 / limit 3, 0 remaining)'],
  [{ data: { ...quota, kind: 'Seats', current: null, remaining: '' } }, 'Quota exceeded (Seats, limit 3)'],
  [{ reason: 'QUOTA_EXCEEDED' }, 'Quota exceeded. Reduce the number of accounts or strategies first'],
  [
    { data: { reason: 'STRATEGY_NOT_LISTED' }, msg: 'no' },
    'This strategy does not exist or has been delisted',
  ],
  [{ reason: 'SOMETHING_NEW', msg: 'Not now' }, 'Not now'],
  [{ reason: 'SOMETHING_NEW' }, 'SOMETHING_NEW'],
  [{ msg: '  ' }, 'fallback'],
  [null, 'fallback'],
])('%j reads "%s"', async (error, text) => {
  await applyAppLocale('en')
  // Only the rows that expect the fallback get one.
  expect(describeBitgetError(error, text === 'fallback' ? text : '')).toBe(text)
})

test('the quota in Chinese', async () => {
  await applyAppLocale('zh-Hans')
  expect(describeBitgetError({ data: quota })).toBe(
    '已超出数量限额（策略实例数，当前 3 / 上限 3，还可创建 0）',
  )
})
