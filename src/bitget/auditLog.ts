import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import type { BgRecordTag } from './records/recordCard'
import { decisionText, wordsOf } from './records/recordTexts'

/** Something that was done with the user's accounts and instances at Bitget, or what the runner did with a signal. */
export interface AuditEntry {
  id: string
  /** Null if the service doesn't say when. */
  time: number | null
  /** A code, such as "instance.start". */
  action: string
  targetType: string
  targetId: string
  actor: string
  actorKind: string
  result: string
  reason: string
  /** Any further data about the action. */
  detail: unknown
}

type AuditQuery = Parameters<typeof bitgetApi.getAuditLogs>[0]

/** In the service's order; null if the reply isn't a list. */
export async function fetchAuditLog(query?: AuditQuery): Promise<AuditEntry[] | null> {
  const rows = unwrapData(await bitgetApi.getAuditLogs(query))
  return Array.isArray(rows) ? rows.filter(isPlainObject).map(readEntry) : null
}

function readEntry(row: unknown): AuditEntry {
  const field = fieldsOf(row)
  return {
    id: field.id('audit_id') || JSON.stringify(row),
    time: field.time('occurred_at_ms'),
    action: field.line('action'),
    targetType: field.line('target_type'),
    targetId: field.id('target_id'),
    actor: field.line('actor'),
    actorKind: field.line('actor_kind'),
    result: field.line('result'),
    reason: field.line('reason'),
    detail: field.value('detail'),
  }
}

const ACTIONS: Record<string, string> = {
  'instance.create': 'bg_audit_instance_create',
  'instance.start': 'bg_audit_instance_start',
  'instance.resume': 'bg_audit_instance_resume',
  'instance.pause': 'bg_audit_instance_pause',
  'instance.stop': 'bg_audit_instance_stop',
  'instance.update': 'bg_audit_instance_update',
  'instance.delete': 'bg_audit_instance_delete',
  'instance.close_positions': 'bg_audit_instance_close_positions',
  'account.bind': 'bg_audit_account_bind',
  'account.unbind': 'bg_audit_account_unbind',
  'authorization.renew': 'bg_audit_authorization_renew',
  'strategy.listing.set': 'mine_index_pages_bitgetAuditActionListingSet',
  'strategy.labels.set': 'mine_index_pages_bitgetAuditActionLabelsSet',
}

/** Whether it is about a signal rather than something that was done. */
export const isSignal = ({ action }: AuditEntry) => action.toLowerCase() === 'strategy.signal'

/** "Strategy paused", "Signal: Long · Open"; for an unknown action, its code. */
export function auditActionText(entry: AuditEntry): string {
  if (isSignal(entry)) return signalText(entry)
  return $tr(ACTIONS[entry.action.toLowerCase()] ?? (entry.action || 'bg_audit_other'))
}

const DIRECTIONS: Record<string, string> = {
  long: 'mine_positions_pages_text1',
  short: 'mine_positions_pages_text2',
}
const INTENTS: Record<string, string> = {
  open: 'mine_index_pages_bitgetRecordOpen',
  close: 'mine_index_pages_bitgetRecordClose',
}

function signalText({ detail }: AuditEntry): string {
  const field = fieldsOf(detail)
  const direction = DIRECTIONS[field.line('direction').toLowerCase()] ?? 'bg_audit_signal_conflict'
  const intent = INTENTS[field.line('intent').toLowerCase()]
  return [$tr('bg_audit_signal'), wordsOf($tr(direction), intent && $tr(intent)).join(' · ')].join(
    $tr('bg_colon'),
  )
}

const OK = ['ok', 'success', 'succeeded', 'done', 'accepted']
const FAILED = ['failed', 'fail', 'error']
const DENIED = ['denied', 'rejected', 'blocked']

/** How it ended. */
export function auditResultTag({ result }: AuditEntry): BgRecordTag {
  const code = result.toLowerCase()
  if (OK.includes(code)) return { text: $tr('mine_index_pages_bitgetAuditResultOk') }
  if (FAILED.includes(code)) return { text: $tr('mine_index_pages_bitgetAuditResultFailed'), tone: 'down' }
  if (DENIED.includes(code)) return { text: $tr('mine_index_pages_bitgetAuditResultDenied'), tone: 'down' }
  return { text: result, tone: code === 'refused' ? 'down' : undefined }
}

/** The result. For a signal, in the words of its own record. */
export function auditOutcomeText(entry: AuditEntry): string {
  if (isSignal(entry))
    return decisionText(entry.reason || fieldsOf(entry.detail).line('state') || entry.result)
  return entry.reason || auditResultTag(entry).text || '--'
}
