import { isPlainObject } from '@/api/reply'
import { isSignal, type AuditEntry } from '@/bitget/auditLog'
import { $tr } from '@/locale'
import type { Figure } from '@/ui/FigureGrid.vue'
import type { Choice } from '@/ui/choice'

const TARGETS: Record<string, string> = {
  account: 'mine_index_pages_bitgetAuditTargetAccount',
  instance: 'mine_index_pages_bitgetAuditTargetInstance',
  authorization: 'mine_index_pages_bitgetAuditTargetAuthorization',
  strategy: 'mine_index_pages_bitgetAuditTargetStrategy',
}
const ACTORS: Record<string, string> = {
  user: 'mine_index_pages_bitgetAuditActorUser',
  admin: 'mine_index_pages_bitgetAuditActorAdmin',
  system: 'mine_index_pages_bitgetAuditActorSystem',
  runner: 'mine_index_pages_bitgetAuditActorRunner',
}

/** A code for which the app has no text shows as it is. */
const textOf = (texts: Record<string, string>, code: string) => $tr(texts[code.toLowerCase()] ?? code)

const targetText = (type: string) =>
  type ? textOf(TARGETS, type) : $tr('mine_index_pages_bitgetAuditTargetUnknown')

const MOST_DETAILS = 4

/** The plain members of a detail, such as "leverage: 20". */
export function detailText(detail: unknown): string {
  if (!Array.isArray(detail) && !isPlainObject(detail)) return String(detail ?? '').trim()
  const parts = Object.entries(detail)
    .map(([name, value]) => [Array.isArray(detail) ? `#${Number(name) + 1}` : name, value] as const)
    .filter(([, value]) => typeof value !== 'object' && String(value ?? '').trim())
    .map(([name, value]) => `${name}: ${String(value).trim()}`)
  return parts.slice(0, MOST_DETAILS).join($tr('、')) + (parts.length > MOST_DETAILS ? '…' : '')
}

/** Who did it to what, and why. Anything unknown is left out. `name` is what the user calls the target. */
export function entryRows(entry: AuditEntry, name?: string): Figure[] {
  const { targetType, targetId, actor, actorKind, reason, detail } = entry
  // A signal's title and outcome already say everything.
  const isTold = isSignal(entry)
  const rows: [label: string, value: string][] = [
    ['Target', [targetType && targetText(targetType), name || targetId].filter(Boolean).join(' ')],
    ['Actor', [actorKind && textOf(ACTORS, actorKind), actor].filter(Boolean).join(' ')],
    ['Reason', isTold ? '' : reason],
    ['Detail', isTold ? '' : detailText(detail)],
  ]
  return rows
    .filter(([, value]) => value)
    .map(([name, value]) => ({ label: `mine_index_pages_bitgetAuditField${name}`, value }))
}

export const ALL = 'all'

/** What the log is about, the most frequent first; empty if it is about one thing only. */
export function targetChoices(entries: readonly AuditEntry[]): Choice<string>[] {
  const counts = new Map<string, number>()
  for (const { targetType } of entries) counts.set(targetType, (counts.get(targetType) ?? 0) + 1)
  if (counts.size < 2) return []
  const sorted = [...counts].sort(([a, many], [b, few]) => few - many || a.localeCompare(b))
  return [
    { value: ALL, label: 'mine_index_pages_bitgetAuditFilterAll' },
    ...sorted.map(([type, count]) => ({ value: type, label: `${targetText(type)} ${count}` })),
  ]
}
