import { keptForUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

/** What a strategy has earned with the positions that it closed in a range of days. */
export interface PositionProfit {
  id: string
  name: string
  symbol: string
  /** In USDT. */
  pnl: number | null
  positions: number | null
  wins: number | null
  losses: number | null
  flats: number | null
  /** In percent. */
  winRate: number | null
  /** In milliseconds. */
  lastClosedAt: number | null
}

type ProfitsQuery = Parameters<typeof strategyApi.getMyPositionProfits>[0]

/** The last answers, for the page when it opens again. */
export const keptProfits = keptForUser<Awaited<ReturnType<typeof fetchPositionProfits>>>()

/** A page of them, the best first. The summary is what all strategies together have earned. */
export async function fetchPositionProfits(query: ProfitsQuery) {
  const reply = await strategyApi.getMyPositionProfits({ ...query, sort: 'pnl_desc' })
  const field = fieldsOf(unwrapData(reply))
  return {
    rows: findList(reply)?.filter(isPlainObject).map(readPositionProfit) ?? null,
    total: field.number('total'),
    summary: field.number('total_pnl'),
  }
}

export function readPositionProfit(row: unknown, index: number): PositionProfit {
  // What names no zone is in UTC.
  const field = fieldsOf(row, 'utc')
  const name = field.line('strategy_name')
  return {
    id: field.id('strategy_id') || `${name || field.line('symbol')}-${index}`,
    name,
    symbol: field.line('symbol'),
    pnl: field.number('total_pnl'),
    positions: field.number('position_count'),
    wins: field.number('win_count'),
    losses: field.number('lose_count'),
    flats: field.number('flat_count'),
    winRate: field.number('win_rate'),
    lastClosedAt: field.time('last_closed_at'),
  }
}
