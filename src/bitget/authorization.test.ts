/*
 * Checks how an authorisation is judged, picked and put into words. Each case overrides a few
 * fields of a neutral record whose empty status and null times make it neither ended nor usable.
 * The cases pin an order of precedence: a revocation or expiry beats any remaining time, which in
 * turn beats an unknown status. English is set first because the texts are compared literally.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import type { BitgetAuthorization } from './account'
import {
  authorizationText,
  authorizationTone,
  formatAuthorizationWindow,
  isAuthorizationUsable,
  pickAuthorization,
} from './authorization'

beforeAll(() => applyAppLocale('en'))

const authorization = (it: Partial<BitgetAuthorization>): BitgetAuthorization => ({
  authId: '',
  credentialId: '12',
  status: '',
  createdAtMs: null,
  expiresAtMs: null,
  revokedAtMs: null,
  remainingSeconds: null,
  ...it,
})

// Exactly 86400 seconds still counts as ending within a day, 86401 doesn't. A pending one with
// 7200 seconds left is usable, but gets no tone because its status isn't a known one.
test.each([
  [{ status: 'ACTIVE ' }, true, 'accent'],
  [{ status: 'active', remainingSeconds: 0 }, false, 'down'],
  [{ status: 'active', remainingSeconds: 86400 }, true, 'warn'],
  [{ status: 'active', remainingSeconds: 86401 }, true, 'accent'],
  [{ remainingSeconds: 120 }, true, 'warn'],
  [{ status: 'pending', remainingSeconds: 7200 }, true, undefined],
  [{ status: 'pending' }, false, undefined],
  [{ status: 'active', remainingSeconds: 7200, revokedAtMs: 1 }, false, 'down'],
  [{ status: 'Expired', remainingSeconds: 7200 }, false, 'down'],
])('the authorisation %j can be used: %s', (it, usable, tone) => {
  expect(isAuthorizationUsable(authorization(it))).toBe(usable)
  expect(authorizationTone(authorization(it))).toBe(tone)
})

test('one that can be used counts before one that would last longer', () => {
  // The row ending at 9 has expired, and the one ending at 8 belongs to credential 13. The two
  // that end at 3 tie, so the later creation time decides.
  const rows = [
    authorization({ authId: 'expired', status: 'expired', expiresAtMs: 9 }),
    authorization({ authId: 'short', status: 'active', expiresAtMs: 2 }),
    authorization({ authId: 'long', status: 'active', expiresAtMs: 3, createdAtMs: 1 }),
    authorization({ authId: 'longer', status: 'active', expiresAtMs: 3, createdAtMs: 2 }),
    authorization({ authId: 'of another', credentialId: '13', status: 'active', expiresAtMs: 8 }),
  ]
  expect(pickAuthorization(rows, '12')?.authId).toBe('longer')
  expect(pickAuthorization(rows.slice(0, 1), '12')?.authId).toBe('expired')
  expect(pickAuthorization(rows, '')).toBeNull()
})

// 90061 seconds are 1d 1h 1min 1s, but at most two units show. From minutes down it is one, so
// 3599 loses its 59 seconds.
test.each([
  [{ remainingSeconds: 59.9 }, '59s left'],
  [{ remainingSeconds: 3599 }, '59min left'],
  [{ remainingSeconds: 3600 }, '1h left'],
  [{ remainingSeconds: 3660 }, '1h 1min left'],
  [{ remainingSeconds: 86400 }, '1d left'],
  [{ remainingSeconds: 90061 }, '1d 1h left'],
  [{ remainingSeconds: 0 }, 'Expired'],
  [{ status: 'active' }, '--'],
  [{ status: 'active', revokedAtMs: 1, remainingSeconds: 90061 }, 'Revoked'],
  [{ status: 'revoked_by_admin', remainingSeconds: 90061 }, 'Revoked'],
])('the authorisation %j reads "%s"', (it, text) => expect(authorizationText(authorization(it))).toBe(text))

test('the time that it holds for', () => {
  const [from, to] = [new Date(2025, 2, 1, 9, 5, 7).getTime(), new Date(2025, 2, 31, 9, 5, 7).getTime()]
  // In the second window, the revocation replaces the later expiry as the end.
  const windows = [
    { createdAtMs: from, expiresAtMs: to },
    { createdAtMs: from, expiresAtMs: to + 1e9, revokedAtMs: to },
    { expiresAtMs: to },
    {},
  ]
  expect(windows.map((it) => formatAuthorizationWindow(authorization(it)))).toEqual([
    '2025-03-01 09:05:07 → 2025-03-31 09:05:07',
    '2025-03-01 09:05:07 → 2025-03-31 09:05:07',
    'until 2025-03-31 09:05:07',
    '--',
  ])
})
