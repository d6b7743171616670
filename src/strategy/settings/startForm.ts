import { compactBody } from '@/api/reply'
import { $tr } from '@/locale'
import { normalizeMarketPair } from '@/market/pair'
import { isMartingale } from '@/strategy/record/strategyKind'
import { countsCoins } from './coinAmount'
import { defaultExitMode } from './exits'
import { fieldLocks, type FieldLocks } from './fields/fieldLocks'
import { readStrategy, type StrategyConfigForm, type StrategyExtras, type StrategyForm } from './form'
import { settingsRules } from './formRules'
import { takenMode, type OpenSymbolOption } from './openSymbols'
import { NOT_CHOSEN } from './options'
import { hasOrderPercent, isOrderSized, NO_AMOUNT } from './orderSize'
import { ALWAYS } from './runTime'
import { hiddenExits } from './startExits'

/** The settings of a new strategy or of a start, unless the strategy says otherwise. */
export const DEFAULT_START_FORM: Readonly<StrategyConfigForm> = {
  symbol: 'BTC/USDT',
  period: '15m',
  openMode: 'both',
  tradeMode: 'isolated_separated',
  // All forms share this one record at first.
  order: Object.freeze({ mode: 'quote', amount: '100', percent: '' }),
  leverage: '10',
  takeProfit: '3',
  stopLoss: '3',
  maxPositions: '1',
  maxOrders: '10',
  maxLossStreak: '5',
  autoCancelOrder: false,
  autoCloseOpposite: false,
  reverseOpen: false,
  exitExecutionMode: 'exchange_tpsl',
  ...ALWAYS,
}

/** A strategy of the service, ready to be started. */
export interface DetailStartForm extends Omit<StrategyExtras, 'lockedFields'> {
  strategyName: string
  strategyDescription: string
  form: StrategyConfigForm
}

/**
 * What the record leaves out gets its default, which shows and goes along. Some pairs allow only combined positions.
 * `pairs` says which ones, if it is given.
 */
export function buildStartFormFromDetail(
  reply: unknown,
  fallbackName = '',
  pairs: readonly OpenSymbolOption[] = [],
): DetailStartForm {
  const strategy = readStrategy(reply)
  const { name, description, lockedFields, engine, filters, categoryIds, labelIds } = strategy
  const locks = fieldLocks(lockedFields)
  const settings = { ...withDefaults(strategy, locks), ...hiddenExits(reply) }
  // As in the list of pairs, because the service also writes BTCUSDT. A locked one goes back as it came.
  if (!locks.symbol) settings.symbol = normalizeMarketPair(settings.symbol)
  if (!locks.tradeMode) settings.tradeMode = takenMode(pairs, settings)
  return {
    strategyName: name.trim() || fallbackName.trim() || 'Strategy',
    strategyDescription: description,
    form: settings,
    engine,
    filters,
    categoryIds,
    labelIds,
  }
}

/** Nobody knows what applies for a setting that is locked and left out. So it has no value, and isn't sent. */
function withDefaults(strategy: StrategyForm, locks: FieldLocks): StrategyConfigForm {
  const defaults = { ...DEFAULT_START_FORM, exitExecutionMode: defaultExitMode(strategy) }
  // A martingale doesn't start with this form.
  if (isMartingale(strategy.engine)) return { ...defaults, ...strategy.form }
  const unknown = {
    ...(locks.symbol && { symbol: '' }),
    ...(locks.period && { period: '' }),
    ...(locks.openMode && { openMode: NOT_CHOSEN }),
    ...(locks.tradeMode && { tradeMode: NOT_CHOSEN }),
    ...(locks.orderMode && { order: NO_AMOUNT }),
    ...(locks.leverage && { leverage: '' }),
    ...(locks.maxOrders && { maxPositions: '', maxOrders: '' }),
    ...(locks.maxLossStreak && { maxLossStreak: '' }),
  }
  return { ...defaults, ...unknown, ...compactBody(strategy.form) }
}

/** What the user still has to fill in, as a text; null if the form is complete. */
export function validateStartForm(form: StrategyConfigForm): string | null {
  const { leverage, order, runTime } = settingsRules(form, () => form)
  // Without the leverage, nobody can say what a share of the balance comes to in coins.
  const isUnsized = !form.leverage && countsCoins(form.order) && hasOrderPercent(form.order.percent)
  if (leverage() || isUnsized) return $tr('strategy_backtest_pages_text54')
  if (order()) {
    if (form.order.mode === 'percent') return $tr('strategy_trade_percent_required')
    return $tr(isOrderSized(form.order) ? order() : 'strategy_backtest_pages_text54')
  }
  return runTime() ? $tr(runTime()) : null
}
