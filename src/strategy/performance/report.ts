import { fieldsOf, readFlag, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import type { StrategyRef } from '@/strategy/record/strategyRef'
import { readEarnedCurve, type EarnedPoint } from './earnedCurve'
import { expectPositions, readPosition, type OpenPosition } from './positions'
import { readClosedTrade, type TimedOrder } from './reportTrades'

export const PERFORMANCE_WINDOWS = ['7d', '30d', '90d', 'all'] as const
export type PerformanceWindow = (typeof PERFORMANCE_WINDOWS)[number]

/** A running strategy's total earnings, and what it did in a period. Null is unknown. */
export interface PerformanceReport {
  window: PerformanceWindow
  summary: PerformanceSummary
  curve: readonly EarnedPoint[]
  positions: readonly OpenPosition[]
  /** The service's own words about all its positions. */
  positionStatus: string
  /** The trades that closed in the period. */
  trades: readonly TimedOrder[]
  /** Whether its figures include funding fees, if the service says so. */
  withFunding: boolean | undefined
  isIncomplete: boolean
  /** In milliseconds. */
  updatedAt: number | null
}

/** In percent, except for the realized profit in USDT, the payoff, and the counts. */
interface PerformanceSummary {
  realized: number | null
  /** The realized profit is without fees, and so are the trades. */
  beforeFees: boolean
  totalReturn: number | null
  return30d: number | null
  return7d: number | null
  maxDrawdown: number | null
  winRate: number | null
  trades: number | null
  /** The average gain compared with the average loss. */
  payoff: number | null
  runningDays: number | null
}

export async function fetchPerformanceReport(strategy: StrategyRef, window: PerformanceWindow) {
  const note = expectPositions(strategy.id)
  const data = unwrapData(await strategyApi.getPerformance(strategy.id, { window }))
  if (!isPlainObject(data)) return undefined
  const report = readPerformanceReport(data, window, strategy.symbol)
  note(report.positions)
  return report
}

/** `symbol` is for positions that name none. */
export function readPerformanceReport(
  data: unknown,
  window: PerformanceWindow,
  symbol = '',
): PerformanceReport {
  // Times without a zone are by the clock of the service's users.
  const field = fieldsOf(data, 'shanghai')
  const position = fieldsOf(field.record('position'))
  const quality = fieldsOf(field.record('data_quality'))
  const includesFees = quality.value('fees_included') === true
  return {
    window,
    summary: { ...readSummary(fieldsOf(field.record('summary'))), beforeFees: !includesFees },
    curve: readEarnedCurve(field.record('performance')),
    positions: position
      .list('items')
      .filter(isPlainObject)
      .map((row) => readPosition(row, symbol)),
    positionStatus: position.line('status'),
    trades: field
      .list('trades')
      .filter(isPlainObject)
      .map((row, at) => readClosedTrade(row, at, includesFees)),
    withFunding: readFlag(quality.value('funding_included')),
    isIncomplete: quality.value('all_attributed_trades_included') === false,
    updatedAt: field.time('last_updated_at') || null,
  }
}

const readSummary = (field: Fields): Omit<PerformanceSummary, 'beforeFees'> => ({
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
