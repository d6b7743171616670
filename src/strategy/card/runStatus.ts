import { $tr } from '@/locale'

export type RunStatus = 'active' | 'paused' | 'stopped' | 'draft' | ''

/** Tried in this order, for "inactive" holds "active" and 未启动 holds 启动. */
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

/** Reads the many words that the service has for a status, in both languages; "" for any other. */
export function normalizeRunStatus(value: unknown): RunStatus {
  const text = String(value ?? '').toLowerCase()
  return WORDS.find(([, words]) => words.test(text))?.[0] ?? ''
}

/** Reads a status that the app itself has written into an address or its storage: exact words only. */
export function pickKnownRunStatus(value: unknown): RunStatus {
  const text = String(value ?? '')
    .trim()
    .toLowerCase()
  return WORDS.some(([status]) => status === text) ? (text as RunStatus) : ''
}

/** The service's own label comes first. */
export const runStatusText = (status: RunStatus, label?: unknown) =>
  $tr(String(label ?? '').trim() || TEXTS[status])
