import type { TradeResult } from '@/account/records/tradeResult'
import { keptForUser } from '@/session/userState'
import { priceOnce } from '@/strategy/performance/positions'
import { fetchPerformanceReport, type PerformanceWindow } from '@/strategy/performance/report'
import { ordersOfReport } from '@/strategy/performance/reportTrades'
import type { StrategyRef } from '@/strategy/record/strategyRef'
import { fetchStrategyOrders, type StrategyOrder } from '@/strategy/trades/orders'
import type { Side } from '@/strategy/trades/side'

export interface TradeFilter {
  days: number
  side: Side | 'all'
  result: 'win' | 'lose' | 'all'
}

/** Figures besides the trades themselves. Null is unknown. */
interface TradesSummary {
  /** In percent. */
  winRate: number | null
  /** The figure of the user's own strategies; others come with `won` and `lost` trades instead. */
  payoff?: number | null
  won?: number | null
  lost?: number | null
  /** The service gives it only for the user's own strategies. */
  profit?: TradeResult
  runningDays: number | null
}

interface TradesPage {
  rows: StrategyOrder[] | null
  total?: number | null
  size?: number
  hasMore?: boolean
  summary?: TradesSummary
}

/** The last answers, for when the page opens again. */
export const keptTrades = keptForUser<TradesPage>()

/** A page of the trades that anybody may see. The service filters them. */
export async function fetchPublicTrades(
  id: string,
  { days, side, result }: TradeFilter,
  { page, size }: { page: number; size: number },
): Promise<TradesPage> {
  const reply = await fetchStrategyOrders(id, {
    page,
    size,
    days,
    direction: side === 'all' ? undefined : side,
    status: result === 'all' ? undefined : result,
  })
  const { total, winRate, win, lose } = reply.summary
  return {
    ...reply,
    total: reply.total ?? total,
    summary: {
      winRate,
      won: win,
      lost: lose,
      runningDays: null,
    },
  }
}

/** All trades of one of the user's own strategies in the period. `matches` filters them. */
export async function fetchOwnTrades(strategy: StrategyRef, days: number): Promise<TradesPage> {
  const report = await fetchPerformanceReport(strategy, windowOf(days))
  if (!report) return { rows: null }
  const { winRate, payoff, realized, beforeFees, runningDays } = report.summary
  const rows = ordersOfReport(await priceOnce(report.positions), report.trades)
  return {
    rows,
    total: rows.length,
    hasMore: false,
    summary: { winRate, payoff, profit: { pnl: realized, beforeFees }, runningDays },
  }
}

/** The service's own word counts, as on the row itself, even if fees have turned a small gain into a loss. */
export const matches = ({ side, status }: StrategyOrder, wanted: TradeFilter) =>
  (wanted.side === 'all' || side === wanted.side) && (wanted.result === 'all' || status === wanted.result)

const windowOf = (days: number): PerformanceWindow =>
  days <= 7 ? '7d' : days <= 30 ? '30d' : days <= 90 ? '90d' : 'all'

/** The number of days in an address. */
export function readDays(text = ''): number {
  const days = Math.floor(Math.min(Number(text), 365))
  return days > 0 ? days : 30
}

/** The average of the known ones; null if there are none. */
export function averageHold(orders: readonly StrategyOrder[]): number | null {
  const minutes = orders.flatMap(({ holdMinutes }) => holdMinutes ?? [])
  return minutes.length ? minutes.reduce((sum, one) => sum + one, 0) / minutes.length : null
}

/** Without the unknown ones. If some are without fees, so is the sum. */
export function sumOfResults(orders: readonly StrategyOrder[]): TradeResult {
  const gains = orders.flatMap(({ pnl }) => pnl ?? [])
  return {
    pnl: gains.length || !orders.length ? gains.reduce((sum, one) => sum + one, 0) : null,
    beforeFees: orders.some(({ beforeFees }) => beforeFees),
  }
}
