import { $tr, getCurrentLocale } from '@/locale'
import { formatTime } from '@/platform/time'
import type { BitgetAuthorization } from './account'

/** Whether strategies may trade on an account, and for how long. */
const ACTIVE = ['active', 'effective', 'valid', 'granted', 'approved', 'enabled']
const REVOKED = /^(revoked(_by_(admin|user|system))?|cancell?ed)$/
const EXPIRED = /^(expired?|overdue)$/
const DAY = 86400

const wordOf = ({ status }: BitgetAuthorization) => status.trim().toLowerCase()

const isRevoked = (it: BitgetAuthorization) => it.revokedAtMs !== null || REVOKED.test(wordOf(it))

const hasEnded = (it: BitgetAuthorization) =>
  isRevoked(it) || EXPIRED.test(wordOf(it)) || (it.remainingSeconds ?? 1) <= 0

/** The remaining time matters more than a status that the app doesn't know. */
export const isAuthorizationUsable = (it: BitgetAuthorization | null): boolean =>
  it !== null && !hasEnded(it) && (it.remainingSeconds !== null || ACTIVE.includes(wordOf(it)))

/** Whether it is still valid, but ends within a day. */
export const endsSoon = (it: BitgetAuthorization | null): boolean =>
  isAuthorizationUsable(it) && (it?.remainingSeconds ?? Infinity) <= DAY

/** Of several permissions for one account, a usable one, and of those the one that lasts longest. */
export function pickAuthorization(
  all: readonly BitgetAuthorization[],
  credentialId: string,
): BitgetAuthorization | null {
  const own = all.filter((it) => it.credentialId === credentialId)
  const usable = own.filter(isAuthorizationUsable)
  const [first] = (usable.length > 0 ? usable : own).sort(
    (a, b) => (b.expiresAtMs ?? 0) - (a.expiresAtMs ?? 0) || (b.createdAtMs ?? 0) - (a.createdAtMs ?? 0),
  )
  return first ?? null
}

export function authorizationTone(it: BitgetAuthorization): 'accent' | 'warn' | 'down' | undefined {
  if (hasEnded(it)) return 'down'
  const word = wordOf(it)
  const isKnown = ACTIVE.includes(word) || (word === '' && it.remainingSeconds !== null)
  if (!isKnown) return undefined
  return endsSoon(it) ? 'warn' : 'accent'
}

const UNITS = [
  [DAY, 'mine_index_pages_bitgetAuthDurationDays'],
  [3600, 'mine_index_pages_bitgetAuthDurationHours'],
  [60, 'mine_index_pages_bitgetAuthDurationMinutes'],
  [1, 'mine_index_pages_bitgetAuthDurationSeconds'],
] as const

/**
 * How long it is still valid, or how it has ended. In that case there is no time left, whatever the service counts.
 */
export function authorizationText(it: BitgetAuthorization): string {
  if (isRevoked(it)) return $tr('bg_authorization_revoked')
  return hasEnded(it) ? $tr('bg_authorization_expired') : formatRemaining(it.remainingSeconds) || '--'
}

/** "1d 1h left": at most two units, and seconds only if there is nothing else. "" if no time is left. */
function formatRemaining(seconds: number | null): string {
  if (seconds === null || seconds < 1) return ''
  const first = UNITS.findIndex(([size]) => seconds >= size)
  let rest = Math.floor(seconds)
  const parts = UNITS.slice(first, first + (first < 2 ? 2 : 1)).map(([size, unit]) => {
    const n = Math.floor(rest / size)
    rest %= size
    return n > 0 ? $tr(unit, { n }) : ''
  })
  const time = parts.filter(Boolean).join(getCurrentLocale() === 'en' ? ' ' : '')
  return $tr('mine_index_pages_bitgetAuthRemaining', { time })
}

/** The period for which it is or was valid, by the phone's clock. */
export function formatAuthorizationWindow(it: BitgetAuthorization): string {
  const [from, to] = [it.createdAtMs, isRevoked(it) ? it.revokedAtMs : it.expiresAtMs].map(
    (ms) => ms && formatTime(ms, '{y}-{m}-{d} {h}:{i}:{s}'),
  )
  if (from && to) return `${from} → ${to}`
  return to ? $tr('mine_index_pages_bitgetAuthUntil', { to }) : from || '--'
}
