import { fieldsOf } from '@/api/fields'
import { resultsNote } from '@/strategy/card/cardFigures'
import { normalizeStrategyCard } from '@/strategy/record/card'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import type { Figure } from '@/ui/FigureGrid.vue'

/** What has started, and its recent results. */
export interface StartSuccessSummary {
  strategy_id: string
  strategy_name: string
  symbol: string | null
  timeframe: string | null
  win_rate_7d: number | null
  return_7d: number | null
  /** Where these results come from; "" if the service doesn't say. */
  results_note: string
  /** Settings with which an earlier tap had started it, and not the ones that the user has chosen since. */
  earlier?: Figure[]
}

interface StartedStrategy {
  strategyName: string
  /** The record that it was started from. */
  row?: object
  form: Pick<StrategyConfigForm, 'symbol' | 'period'>
}

/** `figures` come from the service. Not every reply has them. */
export function summarizeStart(
  strategyId: string,
  { strategyName, form, row }: StartedStrategy,
  figures?: object,
): StartSuccessSummary {
  const field = fieldsOf(figures)
  return {
    strategy_id: strategyId,
    strategy_name: strategyName,
    symbol: form.symbol || null,
    timeframe: form.period || null,
    win_rate_7d: field.number('win_rate_7d'),
    return_7d: field.number('return_7d'),
    results_note: row ? resultsNote(normalizeStrategyCard(row)) : '',
  }
}
