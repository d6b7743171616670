import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { readTime } from '@/platform/time'

/** A code that its author hands on: whoever has it can use the strategy. */
export interface AccessCode {
  /** Its id; for a code without one, the code. */
  key: string
  /** "" where the service gave none: then the code can only be copied. */
  id: string
  /** "" where the service keeps it to itself. */
  code: string
  /** What its author has noted about it. */
  label: string
  isRevoked: boolean
  /** A time of the service; "" for a code that stays valid, null when nobody knows. */
  expiresAt: string | null
  uses: number | null
  users: number | null
  /** 0: as many as like; null when nobody knows. */
  maxUsers: number | null
}

/** What its author decides about a new code. */
export interface CodeTerms {
  duration_days: number
  max_uses: number
  code_label: string
}

export function readAccessCode(row: unknown): AccessCode | undefined {
  const field = fieldsOf(row)
  const id = field.id('id', 'code_id')
  const code = field.text('code', 'access_code', 'prefix', 'code_prefix')
  const key = id || code
  if (!key) return undefined
  return {
    key,
    id,
    code,
    label: field.line('code_label'),
    isRevoked: field.line('status', 'code_status').toLowerCase() === 'revoked',
    expiresAt: readExpiry(row),
    uses: field.number('used_count', 'usage_count'),
    users: field.number('user_count', 'redeemed_user_count'),
    maxUsers: field.number('max_uses'),
  }
}

const EXPIRY = ['expires_at', 'expiresAt', 'expire_at', 'expireAt']

/** A code stays valid only where the service says so: with an expiry that is empty, not with none. */
function readExpiry(row: unknown): string | null {
  const isSaid = isPlainObject(row) && EXPIRY.some((name) => name in row)
  return isSaid ? fieldsOf(row).line('expires_at', 'expire_at') : null
}

export const isExpired = ({ expiresAt }: AccessCode, now = Date.now()) => (readTime(expiresAt) ?? now) < now

/** Rejects where the service doesn't say which codes there are. */
export async function fetchAccessCodes(strategyId: string): Promise<AccessCode[]> {
  const rows = findList(await strategyApi.getAccessCodes(strategyId))
  if (!rows) throw new Error('no list of codes')
  return rows.flatMap((row) => readAccessCode(row) ?? [])
}

/** Gives nothing where the reply doesn't name the code: then it stands in the list. */
export async function createAccessCode(
  strategyId: string,
  terms: CodeTerms,
): Promise<AccessCode | undefined> {
  const data = unwrapData(await strategyApi.createAccessCode(strategyId, terms))
  const code = readAccessCode(isPlainObject(data) ? data : { code: data })
  return code && { ...code, maxUsers: code.maxUsers ?? terms.max_uses, label: code.label || terms.code_label }
}

/** Gives the code as it is now. */
export async function renewAccessCode(strategyId: string, code: AccessCode, days: number) {
  const reply = await strategyApi.renewAccessCode(code.id, strategyId, { duration_days: days })
  return { ...code, expiresAt: readExpiry(unwrapData(reply)) }
}

/** Of the codes that have come since, the one with these terms; null when there is none. */
export const findCreated = (codes: AccessCode[], before: readonly string[], terms: CodeTerms) =>
  codes.find(
    ({ key, maxUsers, label }) =>
      !before.includes(key) &&
      (maxUsers ?? terms.max_uses) === terms.max_uses &&
      (label || terms.code_label) === terms.code_label,
  ) ?? null
