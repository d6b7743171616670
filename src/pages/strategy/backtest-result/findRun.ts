import type { Query } from '@/platform/pages'
import type { BacktestRef } from '@/strategy/backtest/keptBacktest'
import type { BacktestRecord } from '@/strategy/backtest/record'

/**
 * The run that an address means. Anything that the address leaves out is taken from the run that was kept last, if
 * that can be the same one.
 */
export function findRun(
  query: Query,
  last?: BacktestRecord,
): { named: BacktestRef; kept: BacktestRecord | null } {
  const strategyId = query.strategyId || query.strategy_id || query.id || ''
  const backtestId = query.backtestId || query.backtest_id || ''
  const kept = last && fits(strategyId, last.strategyId) && fits(backtestId, last.id) ? last : null
  return {
    named: {
      strategyId: strategyId || kept?.strategyId || '',
      strategyName: query.name || kept?.strategyName || '',
      backtestId: backtestId || kept?.id || '',
    },
    kept,
  }
}

const fits = (wanted: string, id: string) => !wanted || !id || wanted === id
