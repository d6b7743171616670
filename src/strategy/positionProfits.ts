import { keptForUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'

/** What a strategy has earned with positions that closed in a range of days. */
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

/** The last answers, for when the page opens again. */
export const keptProfits = keptForUser<Awaited<ReturnType<typeof fetchPositionProfits>>>()

/** One page, the best first. `summary` is what all strategies have earned together. */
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
  // Times without a zone are in UTC.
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
