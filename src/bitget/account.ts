import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'

/** An account that the user has bound with an API key. */
export interface BitgetAccount {
  /** Identifies it in every call about a portfolio or an instance. */
  credentialId: string
  label: string
  venue: string
  isActive: boolean
}

/** The permission to trade on an account, which expires. */
export interface BitgetAuthorization {
  authId: string
  credentialId: string
  status: string
  createdAtMs: number | null
  expiresAtMs: number | null
  revokedAtMs: number | null
  remainingSeconds: number | null
}

/** What can be done with an open position. The service may have further members. */
export interface PositionAction {
  readonly [member: string]: unknown
  label: string
  state: string
  warnings: string[]
}

/** States of an action that the exchange doesn't support. */
export const UNSUPPORTED_ACTION_STATES: readonly string[] = ['venue_unsupported', 'unreachable']

const INACTIVE = ['false', '0', 'no', 'inactive', 'disabled']

/** Null if the reply doesn't say whether there are any. */
export const findBitgetAccounts = (reply: unknown): BitgetAccount[] | null =>
  findRows(reply, 'accounts')
    ?.map((row) => {
      const field = fieldsOf(row)
      const active = field.value('is_active') ?? true
      return {
        credentialId: field.id('credential_id', 'id'),
        label: field.line('label'),
        venue: field.line('venue').toLowerCase() || 'bitget',
        isActive: typeof active === 'string' ? !INACTIVE.includes(active.trim().toLowerCase()) : !!active,
      }
    })
    .filter((account) => account.credentialId) ?? null

export function findBitgetAuthorizations(reply: unknown): BitgetAuthorization[] | null {
  const rows = findRows(reply, 'authorizations')
  return (
    rows &&
    rows.map((row) => {
      const field = fieldsOf(row)
      const time = (name: string) => {
        const ms = field.number(name)
        return ms && ms > 0 ? ms : null
      }
      return {
        authId: field.id('auth_id'),
        credentialId: field.id('credential_id'),
        status: field.line('status'),
        createdAtMs: time('created_at_ms'),
        expiresAtMs: time('expires_at_ms'),
        revokedAtMs: time('revoked_at_ms'),
        remainingSeconds: field.number('remaining_seconds'),
      }
    })
  )
}

export const positionActionMode = (row: unknown): string => fieldsOf(row).line('mode', 'action')

export function toWarningList(value: unknown): string[] {
  return (Array.isArray(value) ? value : [value]).map((entry) => String(entry ?? '').trim()).filter(Boolean)
}

/** The catalogue of actions. If one entry is malformed, the whole catalogue doesn't count. */
export function normalizePositionActions(rows: unknown): PositionAction[] {
  const actions: PositionAction[] = []
  for (const row of Array.isArray(rows) ? rows : []) {
    const mode = positionActionMode(row)
    const state = fieldsOf(row).line('state')
    if (!isPlainObject(row) || !mode || !state) return []
    actions.push({
      ...row,
      label: fieldsOf(row).line('label') || mode,
      state,
      warnings: toWarningList(row.warnings),
    })
  }
  return actions
}

function findRows(reply: unknown, name: string): unknown[] | null {
  const data = unwrapData(reply)
  return isPlainObject(data) && Array.isArray(data[name]) ? data[name] : findList(data)
}
