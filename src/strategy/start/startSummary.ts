import type { DetailStartForm } from '@/strategy/settings/startForm'

/** What the success popup shows of a start, with the figures that the service adds under its own names. */
export interface StartSuccessSummary {
  readonly [figure: string]: unknown
  strategy_id: string
  strategy_name: string
  symbol: string | null
  timeframe: string | null
}

export const summarizeStart = (
  strategyId: string,
  { strategyName, form }: Pick<DetailStartForm, 'strategyName' | 'form'>,
  figures: Readonly<Record<string, unknown>> = {},
): StartSuccessSummary => ({
  strategy_id: strategyId,
  strategy_name: strategyName,
  symbol: form.symbol || null,
  timeframe: form.period || null,
  ...figures,
})
