import { belongsToUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { latestFirst } from '@/strategy/trades/latestFirst'

/** How far back the service can look. */
export type LogDays = 3 | 7 | 31

interface StrategyLogEntry {
  id: string
  /** What has happened, in the service's word, such as "order_open". */
  event: string
  /** As the trading engine has written it, for `humanizeStrategyLogMessage`. */
  message: string
  /** As the service has written it. */
  createdAt: string
}

/** The last lines of a strategy, by strategy and days: they show until the new ones are there. */
const known = new Map<string, StrategyLogEntry[]>()
belongsToUser(() => known.clear())

const keyOf = (id: string, days: LogDays) => `${id}::${days}`

export const knownStrategyLogs = (id: string, days: LogDays) => known.get(keyOf(id, days)) ?? null

/** Whatever the service sends, a sheet opens at once with so many. */
const MOST = 20

/** The latest lines of so many days; nothing where the reply doesn't say whether there are any. */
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
