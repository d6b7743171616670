import { belongsToUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { latestFirst } from '@/strategy/trades/latestFirst'

/** How many days the service can look back. */
export type LogDays = 3 | 7 | 31

interface StrategyLogEntry {
  id: string
  /** What happened, in the service's own word, such as "order_open". */
  event: string
  /** In the trading engine's words, for `humanizeStrategyLogMessage`. */
  message: string
  /** In the service's own form. */
  createdAt: string
}

/** The last lines by strategy and number of days. They show until the new ones are there. */
const known = new Map<string, StrategyLogEntry[]>()
belongsToUser(() => known.clear())

const keyOf = (id: string, days: LogDays) => `${id}::${days}`

export const knownStrategyLogs = (id: string, days: LogDays) => known.get(keyOf(id, days)) ?? null

/** At most this many show, however many the service sends, so that a sheet opens at once. */
const MOST = 20

/** The latest lines of this many days; undefined if the reply doesn't say whether there are any. */
export async function fetchStrategyLogs(id: string, days: LogDays): Promise<StrategyLogEntry[] | undefined> {
  const rows = findList(await strategyApi.getLogs(id, { days, page: 1, page_size: MOST }))
  if (!rows) return undefined
  const entries = latestFirst(rows.filter(isPlainObject).map(readEntry)).slice(0, MOST)
  known.set(keyOf(id, days), entries)
  return entries
}

function readEntry(row: unknown, at: number): StrategyLogEntry {
  const field = fieldsOf(row)
  return {
    id: field.id('id') || `log-${at}`,
    event: field.line('event'),
    message: field.line('message'),
    createdAt: field.line('created_at'),
  }
}
