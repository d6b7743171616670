/*
 * Checks the life of an access code: how it is listed, made, found again after a lost answer,
 * renewed and judged expired, and how its typed terms are validated. Service calls are replaced,
 * so each test decides what the reply reveals. Many cases turn on the difference between null for
 * unknown and an empty text or 0, which are real answers.
 */
import { expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { createAccessCode, fetchAccessCodes, findCreated, isExpired, renewAccessCode } from './accessCodes'
import { readTerms, termRules } from './codeTerms'

/**
 * A code of which only its text is known, so that text is also its key.
 */
const blank = {
  key: 'X',
  id: '',
  code: 'X',
  label: '',
  isRevoked: false,
  expiresAt: null,
  uses: null,
  users: null,
  maxUsers: null,
}
const terms = { duration_days: 30, max_uses: 5, code_label: 'friends' }

test('codes are read under all their names; a row that names none is left out', async () => {
  // A limit of "x" is no number and becomes null, while 0 stays 0, which means no limit. An
  // `expires_at` of null is present and gives "", a code that never expires; a row without the
  // field gives null. Spaces stay in a code but are trimmed from a label. The last two rows have
  // neither id nor code, so they have no key.
  const rows = [
    { access_code: 'X' },
    {
      codeId: 7,
      code_prefix: 'ab',
      codeStatus: 'REVOKED',
      usageCount: 3,
      redeemedUserCount: '2',
      maxUses: 'x',
    },
    { id: 8, code: ' a B ', max_uses: 0, expire_at: '2027-01-02 03:04:05', code_label: ' friends ' },
    { id: 9, expires_at: null, used_count: 0 },
    { status: 'active' },
    null,
  ]
  vi.spyOn(strategyApi, 'getAccessCodes').mockResolvedValue({ code: 0, data: { records: rows } })
  expect(await fetchAccessCodes('1')).toEqual([
    blank,
    { ...blank, key: '7', id: '7', code: 'ab', known: 'beginning', isRevoked: true, uses: 3, users: 2 },
    {
      ...blank,
      key: '8',
      id: '8',
      code: ' a B ',
      maxUsers: 0,
      expiresAt: '2027-01-02 03:04:05',
      label: 'friends',
    },
    { ...blank, key: '9', id: '9', code: '', expiresAt: '', uses: 0 },
  ])
})

test('a reply without a list is no empty list', async () => {
  vi.spyOn(strategyApi, 'getAccessCodes').mockResolvedValue({ code: 0, data: {} })
  await expect(fetchAccessCodes('1')).rejects.toThrow('no list')
})

// What the reply leaves out, the limit and the label, is filled in from the terms. The expiry
// isn't worked out from the 30 days and stays null.
test.each([
  [
    'a record',
    { id: 9, code: 'NEW' },
    { ...blank, key: '9', id: '9', code: 'NEW', maxUsers: 5, label: 'friends' },
  ],
  ['a bare text', 'NEW', { ...blank, key: 'NEW', code: 'NEW', maxUsers: 5, label: 'friends' }],
  ['nothing', null, undefined],
])('a new code is %s in the reply', async (_what, data, expected) => {
  vi.spyOn(strategyApi, 'createAccessCode').mockResolvedValue({ code: 0, data })
  expect(await createAccessCode('1', terms)).toEqual(expected)
})

test('a renewed code keeps all but its expiry, which the reply tells or nobody knows', async () => {
  const renew = vi.spyOn(strategyApi, 'renewAccessCode')
  const code = { ...blank, id: '7', expiresAt: '2027-01-01', users: 2 }
  // This reply has neither id nor code, so no code can be read from it and the result counts as
  // not revoked.
  renew.mockResolvedValue({ code: 0, data: { expires_at: '2027-02-01' } })
  expect(await renewAccessCode('1', code, 31)).toEqual({ ...code, expiresAt: '2027-02-01' })
  renew.mockResolvedValue({ code: 0, data: { id: 7, status: 'revoked', expires_at: '2027-02-01' } })
  expect(await renewAccessCode('1', code, 31)).toMatchObject({ isRevoked: true })
  // Without data the old date is dropped too, since it may no longer hold.
  renew.mockResolvedValue({ code: 0 })
  expect(await renewAccessCode('1', code, 31)).toEqual({ ...code, expiresAt: null })
  expect(renew).toHaveBeenCalledWith('7', '1', { duration_days: 31 })
})

test('a code that was made without an answer is the new one with its terms', () => {
  const made = { ...blank, key: '2', maxUsers: 5, label: 'friends' }
  const old = { ...made, key: '1' }
  // Key 1 was there before and key 3 has a limit of 9 instead of 5, which leaves `made`.
  expect(findCreated([old, { ...made, key: '3', maxUsers: 9 }, made], ['1'], terms)).toBe(made)
  expect(findCreated([old], ['1'], terms)).toBeNull()
})

// A text that gives no time falls back to now, and now is not before itself, so the code hasn't
// expired.
test.each([
  ['', false],
  ['2027-01-01T00:00:00Z', true],
  ['2027-01-03T00:00:00Z', false],
  ['some day', false],
])('a code until "%s" has expired: %s', (expiresAt, expired) =>
  expect(isExpired({ ...blank, expiresAt }, Date.UTC(2027, 0, 2))).toBe(expired),
)

// The label is trimmed and counted in code points, so 64 emoji fit although their `length` is 128.
// Empty uses mean 0, no limit, but empty days are 0 too and fall below the least of 1. "1e3" is
// refused although `Number` could read it.
test.each([
  [{ days: ' 365 ', uses: '', label: ` ${'😀'.repeat(64)} ` }, [], { duration_days: 365, max_uses: 0 }],
  [{ days: '7.0', uses: '3', label: '' }, [], { duration_days: 7, max_uses: 3, code_label: '' }],
  [{ days: '', uses: '-1', label: '😀'.repeat(65) }, ['days', 'uses', 'label'], {}],
  [{ days: '366', uses: '1.5', label: '' }, ['days', 'uses'], {}],
  [{ days: '2.5', uses: '1e3', label: '' }, ['days', 'uses'], {}],
])('of the terms %o, %o are wrong', (typed, wrong, read) => {
  const found = Object.entries(termRules(typed, false)).flatMap(([name, rule]) => (rule() ? name : []))
  expect(found).toEqual(wrong)
  expect(readTerms(typed)).toMatchObject(read)
})
