import { strategyApi } from '@/api/strategy'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { normalizeMarketPair } from '@/market/pair'
import { fetchLatestBacktest } from '@/strategy/backtest/fetchBacktest'
import { readStrategyKind, type StrategyKind } from '@/strategy/card/strategyKind'
import {
  backtestOf,
  normalizeBacktestForm,
  testedOrder,
  type BacktestForm,
} from '@/strategy/settings/backtest'
import { countsCoins } from '@/strategy/settings/coinAmount'
import { fieldLocks, type FieldLocks } from '@/strategy/settings/fields/fieldLocks'
import { normalizeStrategyForm } from '@/strategy/settings/form'
import { buildStartFormFromDetail } from '@/strategy/settings/startForm'

/** What a strategy is tested with, until the user changes it. */
export interface BacktestSetup {
  name: string
  kind: StrategyKind
  engine?: string
  locks: FieldLocks
  form: BacktestForm
  /** How the strategy trades now. */
  own: BacktestForm
  /** In what that differs from its last run. */
  changed: (keyof BacktestForm)[]
}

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

/** How much of the past is tested, and with how much money: a strategy says nothing of it. */
const RANGE = ['backtestMode', 'klineCount', 'initCash', 'backtestStart', 'backtestEnd']

/**
 * The strategy's settings, and over them those of its last run. What its author has locked stays, and a martingale is
 * tested as it is: it trades by settings that no run names.
 */
export function buildBacktestSetup(
  detail: unknown,
  last: Partial<BacktestForm>,
  name: string,
): BacktestSetup {
  const kind = readStrategyKind(unwrapData(detail))
  const { strategyName, form: settings, engine } = buildStartFormFromDetail(detail, name)
  const locks = fieldLocks(normalizeStrategyForm(detail).lockedFields, settings.order)
  const own = backtestOf(settings)

  const isTaken = (field: string) =>
    RANGE.includes(field) || (kind === 'other' && !locks[field as keyof FieldLocks])
  const tested: Partial<BacktestForm> = {
    ...last,
    ...(last.symbol && { symbol: normalizeMarketPair(last.symbol) }),
    ...(last.order && { order: testedOrder(last.order) }),
  }
  const taken = Object.entries(tested).filter(([field]) => isTaken(field))
  const form: BacktestForm = { ...own, ...Object.fromEntries(taken) }
  // An amount in coins isn't taken without its coin.
  const { symbol } = taken.some(([field]) => field === 'order') ? tested : own
  if (countsCoins(form.order) && symbol !== form.symbol)
    Object.assign(form, { symbol: own.symbol, order: own.order })

  const names = Object.keys(settings) as (keyof typeof settings)[]
  const changed = names.filter(
    (field) => field !== 'feeRate' && JSON.stringify(own[field]) !== JSON.stringify(form[field]),
  )
  return { name: strategyName, kind, engine, locks, form, own, changed }
}
