import { keptForUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { latestFirst } from '@/strategy/trades/latestFirst'
import type { PagedReply } from '@/ui/usePagedList'

/** How many days the service can look back. */
export type LogDays = 3 | 7 | 31

export interface StrategyLogEntry {
  id: string
  /** What happened, in the service's own word, such as "order_open". */
  event: string
  /** In the trading engine's words, for `humanizeStrategyLogMessage`. */
  message: string
  /** In the service's own form. */
  createdAt: string
}

/** The latest lines by strategy and number of days. They show until the new ones are there. */
export const keptLogs = keptForUser<PagedReply<StrategyLogEntry>>()

/** A page of the log, the latest lines first. New ones push the others to later pages, so only a short page is the last. */
export async function fetchStrategyLogs(id: string, days: LogDays, page: number, size: number) {
  const rows = findList(await strategyApi.getLogs(id, { days, page, page_size: size }))
  return { rows: rows && latestFirst(rows.filter(isPlainObject).map(readEntry)), received: rows?.length }
}

function readEntry(row: unknown): StrategyLogEntry {
  const field = fieldsOf(row)
  return {
    id: field.id('id') || JSON.stringify(row),
    event: field.line('event'),
    message: field.line('message'),
    createdAt: field.line('created_at'),
  }
}
