import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeMarketPair } from '@/market/pair'
import { fetchLatestBacktest } from '@/strategy/backtest/fetchBacktest'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { readStrategyKind, type StrategyKind } from '@/strategy/record/strategyKind'
import {
  backtestOf,
  normalizeBacktestForm,
  testedOrder,
  type BacktestForm,
} from '@/strategy/settings/backtest'
import { countsCoins } from '@/strategy/settings/coinAmount'
import { fieldLocks, type FieldLocks } from '@/strategy/settings/fields/fieldLocks'
import { readStrategy } from '@/strategy/settings/form'
import type { OrderSize } from '@/strategy/settings/orderSize'

/** The settings of a strategy's test, until the user changes them. */
export interface BacktestSetup {
  name: string
  kind: StrategyKind
  engine?: string
  locks: FieldLocks
  form: BacktestForm
  /** How the strategy trades now. */
  own: BacktestForm
  /** Fields in which the strategy now differs from its last run. */
  changed: (keyof BacktestForm)[]
}

export async function loadBacktestSetup(id: string, name: string): Promise<BacktestSetup> {
  const [detail, last] = await Promise.all([
    fetchStrategy(id),
    // The last run is only a convenience: without it, the strategy's own settings show.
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

/** A test can be for any coin and any limit of losses in a row, unless a locked amount needs its coin. */
function testLocks(lockedFields?: readonly string[], order?: OrderSize): FieldLocks {
  const locks = fieldLocks(lockedFields)
  return { ...locks, symbol: locks.order && order !== undefined && countsCoins(order), maxLossStreak: false }
}

/** The period to test and the initial money. A strategy has no such settings. */
const RANGE = ['backtestMode', 'klineCount', 'initCash', 'backtestStart', 'backtestEnd']

/**
 * The strategy's settings, overlaid with those of its last run. Fields that the author has locked stay. A martingale
 * is tested as it is, because runs don't list the settings that it trades by.
 */
export function buildBacktestSetup(
  detail: unknown,
  last: Partial<BacktestForm>,
  name: string,
): BacktestSetup {
  const kind = readStrategyKind(unwrapData(detail))
  const strategy = readStrategy(detail)
  const { form: settings, engine, lockedFields } = strategy
  const locks = testLocks(lockedFields, settings.order)
  const own = backtestOf(strategy)
  // As in the list of pairs, because the service also writes BTCUSDT. A locked one goes back as it came.
  if (!locks.symbol) own.symbol = normalizeMarketPair(own.symbol)

  const isTaken = (field: string) =>
    RANGE.includes(field) || (kind === 'other' && !locks[field as keyof FieldLocks])
  const tested: Partial<BacktestForm> = {
    ...last,
    ...(last.symbol && { symbol: normalizeMarketPair(last.symbol) }),
    ...(last.order && { order: testedOrder(last.order) }),
  }
  const taken = Object.entries(tested).filter(([field]) => isTaken(field))
  const form: BacktestForm = { ...own, ...Object.fromEntries(taken) }
  // An amount in coins only makes sense with its coin.
  const { symbol } = taken.some(([field]) => field === 'order') ? tested : own
  if (countsCoins(form.order) && symbol !== form.symbol)
    Object.assign(form, { symbol: own.symbol, order: own.order })

  const names = Object.keys(own) as (keyof BacktestForm)[]
  const changed = names.filter(
    (field) =>
      ![...RANGE, 'feeRate'].includes(field) && JSON.stringify(own[field]) !== JSON.stringify(form[field]),
  )
  return { name: strategy.name.trim() || name, kind, engine, locks, form, own, changed }
}
