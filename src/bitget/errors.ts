import { CallError, serviceText } from '@/api/failure'
import { firstDefined, hasValue, isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'

/** The relay's reason codes for refused calls. */
const REASON_TEXTS: Record<string, string> = {
  CREDENTIAL_INACTIVE: 'bg_reason_credential_inactive',
  ACCOUNT_IN_USE: 'bg_reason_account_in_use',
  QUOTA_EXCEEDED: 'bg_reason_quota_exceeded',
  STRATEGY_NOT_LISTED: 'bg_reason_strategy_not_listed',
  STRATEGY_ENGINE_UNSUPPORTED: 'bg_reason_strategy_engine_unsupported',
  LAUNCH_PAYLOAD_INVALID: 'bg_reason_launch_payload_invalid',
}

const QUOTA_KIND_TEXTS: Record<string, string> = {
  account: 'bg_reason_quota_kind_accounts',
  accounts: 'bg_reason_quota_kind_accounts',
  credential: 'bg_reason_quota_kind_accounts',
  credentials: 'bg_reason_quota_kind_accounts',
  instance: 'bg_reason_quota_kind_instances',
  instances: 'bg_reason_quota_kind_instances',
  strategies: 'bg_reason_quota_kind_instances',
}

const textOf = (...values: unknown[]) => String(firstDefined(...values) ?? '').trim()

/** What the relay says about a refusal besides its text: a reason code, and its data. */
export function errorDetails(error: unknown): { reason: string; details: Record<string, unknown> } {
  const { data, reason } = (error ?? {}) as Record<string, unknown>
  const body = isPlainObject(data) ? data : {}
  const details = isPlainObject(body.data) ? body.data : body
  return { reason: textOf(details.reason, body.reason, reason).toUpperCase(), details }
}

/** The account has positions or orders that the app would no longer look after. */
export const isAccountInUse = (error: unknown): boolean =>
  errorDetails(error).reason === 'ACCOUNT_IN_USE' ||
  Number((error as { code?: unknown } | null)?.code) === 40008

/** The address that the service calls Bitget from. A key's whitelist must include it. */
export const serviceAddress = (import.meta.env.TORVANE_SERVICE_ADDRESS ?? '').trim()

/** The key's whitelist doesn't include the service. */
export const isKeyBarred = (error: unknown): boolean => errorDetails(error).reason === 'IP_NOT_AUTHORIZED'

const keyBarredText = () =>
  serviceAddress ? $tr('bg_reason_ip_add', { address: serviceAddress }) : $tr('bg_reason_ip_not_authorized')

/** Why a call to the Bitget relay failed, as a text for the user. */
export function describeBitgetError(error: unknown, fallback = ''): string {
  const { reason, details } = errorDetails(error)
  const { data, message, msg } = (error ?? {}) as Record<string, unknown>
  if (isKeyBarred(error)) return [keyBarredText(), serviceText(data)].filter(Boolean).join('\n')
  const known = Object.hasOwn(REASON_TEXTS, reason) ? REASON_TEXTS[reason] : undefined
  if (known) {
    const detail = reason === 'QUOTA_EXCEEDED' && describeQuota(details)
    return detail ? $tr('bg_reason_quota_exceeded_detail', { detail }) : $tr(known)
  }
  return textOf(message, msg, serviceText(data), fallback) || fallback || reason
}

/** The same, but empty if the user already knows. */
export const untoldBitgetFailure = (error: unknown, fallback?: string): string =>
  error instanceof CallError && error.isTold ? '' : describeBitgetError(error, fallback)

/** "strategy instances, current 3 / limit 3, 0 remaining", as far as the relay says. */
function describeQuota(details: Record<string, unknown>): string {
  const kind = textOf(details.kind)
  const { limit, current, remaining } = details
  const parts = [
    $tr(QUOTA_KIND_TEXTS[kind.toLowerCase()] ?? kind),
    hasValue(limit) &&
      (hasValue(current)
        ? $tr('bg_reason_quota_usage', { current, limit })
        : $tr('bg_reason_quota_limit_only', { limit })),
    hasValue(remaining) && $tr('bg_reason_quota_remaining', { remaining }),
  ]
  return parts.filter(Boolean).join($tr('bg_reason_quota_sep'))
}
