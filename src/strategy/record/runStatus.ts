import { fieldsOf } from '@/api/fields'
import { firstDefined, isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'
import { getUserId } from '@/session/userInfo'

export type RunStatus = 'active' | 'paused' | 'stopped' | 'draft' | ''

/** The order matters, because "inactive" contains "active" and 未启动 contains 启动. */
const WORDS: [RunStatus, RegExp][] = [
  ['paused', /pause|暂停/],
  ['draft', /draft|pending|upcoming|草稿|未启动|待启动/],
  ['stopped', /inactive|stop|停止/],
  ['active', /running|ongoing|active|started|启动|运行/],
]

const TEXTS: Record<RunStatus, string> = {
  active: 'api_adapters_api_text27',
  paused: 'api_adapters_api_text28',
  stopped: 'api_adapters_api_text29',
  draft: 'api_adapters_api_text30',
  '': '',
}

/** Reads the service's many words for a status, in both languages; "" for any other word. */
export function normalizeRunStatus(value: unknown): RunStatus {
  const text = String(value ?? '').toLowerCase()
  return WORDS.find(([, words]) => words.test(text))?.[0] ?? ''
}

/** Reads a status that the app itself has written into an address or its storage, so only exact words count. */
export function pickKnownRunStatus(value: unknown): RunStatus {
  const text = String(value ?? '')
    .trim()
    .toLowerCase()
  return WORDS.some(([status]) => status === text) ? (text as RunStatus) : ''
}

/** The service's own label comes first. */
export const runStatusText = (status: RunStatus, label?: unknown) =>
  $tr(String(label ?? '').trim() || TEXTS[status])

/** The status of this user's run, whatever the record calls it. The record's own status is that of its owner's run. */
export function readOwnRunStatus(row: unknown, userId = getUserId()): RunStatus {
  const field = fieldsOf(row)
  const runtime = fieldsOf(field.record('runtime'))
  const said = [
    field.value('user_run_status', 'user_status', 'run_status', 'my_status'),
    ...['my_runtime', 'user_runtime', 'current_user_runtime'].map((name) => field.record(name).status),
    runtime.value('user_run_status'),
  ]
  const status = normalizeRunStatus(firstDefined(...said))
  if (status) return status

  const author = fieldsOf(field.record('author'))
  const owner = field.id('user_id') || author.id('user_id', 'id')
  if (!userId || owner !== userId) return ''
  return normalizeRunStatus(runtime.value('status') ?? field.value('status', 'strategy_status'))
}

/** The same, but null if the record doesn't say whether there is a run. */
export function readSaidRunStatus(row: unknown): RunStatus | null {
  const isSaid = isPlainObject(row) && ('user_run_status' in row || 'userRunStatus' in row)
  return readOwnRunStatus(row) || (isSaid ? '' : null)
}
