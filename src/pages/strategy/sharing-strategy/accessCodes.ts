import { fieldsOf } from '@/api/fields'
import { isPlainObject, readList, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { serviceNow } from '@/platform/serviceTime'
import { readTime } from '@/platform/time'

/** A code that its author passes on. Everybody who has it can use the strategy. */
export interface AccessCode {
  /** Its id or, if there is none, the code itself. */
  key: string
  /** "" if the service gave none. Then the code can only be copied. */
  id: string
  /** "" if the service doesn't reveal it. */
  code: string
  /** If the service lists only how it begins. The whole code is known on the page where it was made. */
  known?: 'here' | 'beginning'
  /** The author's own note about it. */
  label: string
  isRevoked: boolean
  /** A time from the service; "" for a code that never expires, null if it isn't known. */
  expiresAt: string | null
  uses: number | null
  users: number | null
  /** 0 means no limit; null that it isn't known. */
  maxUsers: number | null
}

/** What the author decides about a new code. */
export interface CodeTerms {
  duration_days: number
  max_uses: number
  code_label: string
}

export function readAccessCode(row: unknown): AccessCode | undefined {
  const field = fieldsOf(row)
  const id = field.id('id', 'code_id')
  const whole = field.text('code', 'access_code')
  const code = whole || field.text('prefix', 'code_prefix')
  const key = id || code
  if (!key) return undefined
  return {
    key,
    id,
    code,
    ...(code && !whole && { known: 'beginning' }),
    label: field.line('code_label'),
    isRevoked: field.line('status', 'code_status').toLowerCase() === 'revoked',
    expiresAt: readExpiry(row),
    uses: field.number('used_count', 'usage_count'),
    users: field.number('user_count', 'redeemed_user_count'),
    maxUsers: field.number('max_uses'),
  }
}

const EXPIRY = ['expires_at', 'expiresAt', 'expire_at', 'expireAt']

/** A code is valid for good only if the service says so with an empty expiry; a missing one doesn't mean that. */
function readExpiry(row: unknown): string | null {
  const isSaid = isPlainObject(row) && EXPIRY.some((name) => name in row)
  return isSaid ? fieldsOf(row).line('expires_at', 'expire_at') : null
}

export const isExpired = ({ expiresAt }: AccessCode, now = serviceNow()) => (readTime(expiresAt) ?? now) < now

/** Rejects if the service doesn't say which codes there are. */
export async function fetchAccessCodes(strategyId: string): Promise<AccessCode[]> {
  const rows = readList(await strategyApi.getAccessCodes(strategyId))
  return rows.flatMap((row) => readAccessCode(row) ?? [])
}

/** Undefined if the reply doesn't name the code: then the list has it. */
export async function createAccessCode(
  strategyId: string,
  terms: CodeTerms,
): Promise<AccessCode | undefined> {
  const data = unwrapData(await strategyApi.createAccessCode(strategyId, terms))
  const code = readAccessCode(isPlainObject(data) ? data : { code: data })
  return code && { ...code, maxUsers: code.maxUsers ?? terms.max_uses, label: code.label || terms.code_label }
}

/** Returns the code after the change. */
export async function renewAccessCode(strategyId: string, code: AccessCode, days: number) {
  const reply = await strategyApi.renewAccessCode(code.id, strategyId, { duration_days: days })
  const renewed = unwrapData(reply)
  return { ...code, expiresAt: readExpiry(renewed), isRevoked: readAccessCode(renewed)?.isRevoked ?? false }
}

/** Among the codes that are new since then, the one with these terms; null if there is none. */
export const findCreated = (codes: AccessCode[], before: readonly string[], terms: CodeTerms) =>
  codes.find(
    ({ key, maxUsers, label }) =>
      !before.includes(key) &&
      (maxUsers ?? terms.max_uses) === terms.max_uses &&
      (label || terms.code_label) === terms.code_label,
  ) ?? null
