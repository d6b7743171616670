import { pickImageUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { $tr } from '@/locale'
import { anyFlag, cleanIdText, type Application } from './status'

/** The result for one activity after joining all of them. */
export interface ApplyResultRow {
  activityId: string
  title: string
  subtitle: string
  image: string
  status: 'applied' | 'rejected' | 'failed'
  rejectReason: string
  errorMessage: string
  /** The user had joined it before. */
  alreadyApplied: boolean
}

/** The activities on the screen, by id. */
export type ActivityRecords = ReadonlyMap<string, Readonly<Record<'title' | 'desc' | 'image', string>>>

export const isAppliedResult = (item: unknown) =>
  anyFlag(item, 'applied', 'success', 'already_applied', 'is_applied')
const isRejectedResult = (item: unknown) => anyFlag(item, 'rejected', 'failed')

const activityIdOf = (item: unknown) => cleanIdText(fieldsOf(item).id('activity_id'))

/** The user's application after this result; null when the result doesn't say. */
export function readApplyResult(item: unknown): { activityId: string; application: Application } | null {
  const activityId = activityIdOf(item)
  const isApplied = isAppliedResult(item)
  const reason = isApplied ? '' : fieldsOf(item).line('reject_reason', 'error')
  if (!activityId || !(isApplied || reason || isRejectedResult(item))) return null
  const applyStatus = isApplied ? 'applied' : 'rejected'
  return { activityId, application: { isApplied, applyStatus, applyRejectReason: reason } }
}

interface RowOptions {
  records: ActivityRecords
  /** The activities asked for, in order. A result without an id belongs to the one at its place. */
  requested?: readonly string[]
  /** Leaves out activities that the user had joined before. */
  newOnly?: boolean
}

/** One row for each activity. */
export function buildApplyResultRows(
  items: readonly unknown[],
  { records, requested = [], newOnly = false }: RowOptions,
): ApplyResultRow[] {
  const rows = new Map<string, ApplyResultRow>()
  for (const item of items) {
    const activityId = activityIdOf(item) || (requested[rows.size] ?? '')
    if (activityId && !rows.has(activityId))
      rows.set(activityId, readRow(item, activityId, records.get(activityId)))
  }
  return [...rows.values()].filter((row) => !newOnly || !row.alreadyApplied)
}

/** For a reply that only says how many were joined. */
export const buildJoinedRows = (requested: readonly string[], records: ActivityRecords): ApplyResultRow[] =>
  requested.flatMap((id) => (records.has(id) ? readRow({ applied: true }, id, records.get(id)) : []))

function readRow(
  item: unknown,
  activityId: string,
  record = { title: '', desc: '', image: '' },
): ApplyResultRow {
  const field = fieldsOf(item)
  const isApplied = isAppliedResult(item)
  return {
    activityId,
    title: field.line('title') || record.title || activityId,
    subtitle: field.line('summary', 'desc', 'description') || record.desc,
    image: pickImageUrl(item) || record.image,
    status: isApplied ? 'applied' : isRejectedResult(item) ? 'rejected' : 'failed',
    rejectReason: field.line('reject_reason'),
    errorMessage: field.line('error'),
    alreadyApplied: field.flag('already_applied'),
  }
}

/** The first reason in a reply why nothing was joined. */
export function firstRefusal(items: readonly unknown[]): string {
  const reasonsOf = (name: string) => items.map((item) => fieldsOf(item).line(name))
  return [...reasonsOf('reject_reason'), ...reasonsOf('error')].find(Boolean) ?? 'activity_index_pages_text16'
}

export const refusalOf = (row: ApplyResultRow) =>
  row.rejectReason || row.errorMessage || $tr('activity_index_pages_text16')

const INVITES = /邀|好友|瓜分|invite|friend|pool|share/i
const LOWERS_FEES = /券|抵扣|手续费|coupon|fee|deduction/i

/** What the user gets by joining, guessed from the title; or why it failed. */
export function batchApplyValidityText(row: ApplyResultRow): string {
  if (row.status !== 'applied') return $tr('activity_success_popup_apply_failed', { reason: refusalOf(row) })
  if (row.alreadyApplied) return $tr('activity_success_popup_apply_already')
  if (INVITES.test(row.title)) return $tr('activity_success_popup_apply_stackable')
  return $tr(
    LOWERS_FEES.test(row.title) ? 'activity_success_popup_apply_locked' : 'activity_success_popup_apply_auto',
  )
}
