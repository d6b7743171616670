import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import type { StrategyRef } from '@/strategy/card/strategyRef'
import { readEarnedCurve, type EarnedPoint } from './earnedCurve'
import { readPosition, type OpenPosition } from './positions'
import { readClosedTrade, type TimedOrder } from './reportTrades'

export const PERFORMANCE_WINDOWS = ['7d', '30d', '90d', 'all'] as const
export type PerformanceWindow = (typeof PERFORMANCE_WINDOWS)[number]

/** What a running strategy has earned so far, and what it did in a window of time. Null is unknown. */
export interface PerformanceReport {
  window: PerformanceWindow
  summary: PerformanceSummary
  curve: readonly EarnedPoint[]
  positions: readonly OpenPosition[]
  /** What the service says of all its positions, in its own words. */
  positionStatus: string
  /** Those that were closed in the window. */
  trades: readonly TimedOrder[]
  includesFees: boolean
  isIncomplete: boolean
  /** In milliseconds. */
  updatedAt: number | null
}

/** In percent, but for what was realized, which is in USDT, the payoff and what is counted. */
interface PerformanceSummary {
  realized: number | null
  totalReturn: number | null
  return30d: number | null
  return7d: number | null
  maxDrawdown: number | null
  winRate: number | null
  trades: number | null
  /** What the gains are to the losses. */
  payoff: number | null
  runningDays: number | null
}

export async function fetchPerformanceReport(strategy: StrategyRef, window: PerformanceWindow) {
  const data = unwrapData(await strategyApi.getPerformance(strategy.id, { window }))
  return isPlainObject(data) ? readPerformanceReport(data, window, strategy.symbol) : undefined
}

/** The symbol is that of positions which name none. */
export function readPerformanceReport(
  data: unknown,
  window: PerformanceWindow,
  symbol = '',
): PerformanceReport {
  // What names no zone is written on the clock of the service's users.
  const field = fieldsOf(data, 'shanghai')
  const position = fieldsOf(field.record('position'))
  const quality = fieldsOf(field.record('data_quality'))
  return {
    window,
    summary: readSummary(fieldsOf(field.record('summary'))),
    curve: readEarnedCurve(field.record('performance')),
    positions: position
      .list('items')
      .filter(isPlainObject)
      .map((row) => readPosition(row, symbol)),
    positionStatus: position.line('status'),
    trades: field.list('trades').filter(isPlainObject).map(readClosedTrade),
    includesFees: quality.value('fees_included') === true || quality.value('funding_included') === true,
    isIncomplete: quality.value('all_attributed_trades_included') === false,
    updatedAt: field.time('last_updated_at') || null,
  }
}

const readSummary = (field: Fields): PerformanceSummary => ({
  realized: field.number('realized_pnl'),
  totalReturn: field.number('total_return_pct'),
  return30d: field.number('return_30d_pct'),
  return7d: field.number('return_7d_pct'),
  maxDrawdown: field.number('max_drawdown_pct'),
  winRate: field.number('win_rate_pct'),
  trades: field.number('total_trade_count', 'total_trades', 'trade_count', 'closed_trade_count'),
  payoff: field.number('payoff_ratio'),
  runningDays: field.number('running_days'),
})
