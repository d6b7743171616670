import { strategyApi } from '@/api/strategy'
import { fieldsOf } from '@/api/fields'
import { fetchLatestBacktest } from '@/strategy/backtest/fetchBacktest'
import { normalizeBacktestForm, type BacktestForm } from '@/strategy/settings/backtest'
import { fieldLocks, type FieldLocks } from '@/strategy/settings/fields/fieldLocks'
import { normalizeStrategyForm } from '@/strategy/settings/form'
import { changeOrderMode } from '@/strategy/settings/orderSize'
import { buildStartFormFromDetail, DEFAULT_START_FORM } from '@/strategy/settings/startForm'

/** What a strategy is tested with, until the user changes it. */
export interface BacktestSetup {
  name: string
  locks: FieldLocks
  form: BacktestForm
}

const MONTH = 30 * 86_400_000

export const newBacktest = (now = Date.now()): BacktestForm => ({
  ...DEFAULT_START_FORM,
  backtestMode: 'kline',
  klineCount: '500',
  initCash: '500',
  backtestStart: now - MONTH,
  backtestEnd: now,
})

export async function loadBacktestSetup(id: string, name: string): Promise<BacktestSetup> {
  const [detail, last] = await Promise.all([
    strategyApi.getDetail(id),
    // Only a convenience: without it, the strategy's own settings show.
    fetchLastSettings(id).catch(() => ({})),
  ])
  return buildBacktestSetup(detail, last, name)
}

async function fetchLastSettings(strategyId: string): Promise<Partial<BacktestForm>> {
  const row = await fetchLatestBacktest(strategyId)
  const id = fieldsOf(row).id('id', 'backtest_id')
  const whole = id ? await strategyApi.getBacktestDetail(strategyId, id).catch(() => null) : null
  return { ...normalizeBacktestForm({ data: row }), ...normalizeBacktestForm(whole) }
}

/** The strategy's settings, and over them those of its last run. What its author has locked stays. */
export function buildBacktestSetup(
  detail: unknown,
  last: Partial<BacktestForm>,
  name: string,
): BacktestSetup {
  const locks = fieldLocks(normalizeStrategyForm(detail).lockedFields)
  const { strategyName, form: own } = buildStartFormFromDetail(detail, name)
  const free = Object.entries(last).filter(([field]) => !locks[field as keyof FieldLocks])
  const form = { ...newBacktest(), ...own, ...(Object.fromEntries(free) as Partial<BacktestForm>) }
  // A run has no balance that an order could be a share of.
  if (form.order.mode === 'percent') form.order = changeOrderMode(form.order, 'quote')
  return { name: strategyName, locks, form }
}
