import { $tr } from '@/locale'
import { normalizeMarketPair } from '@/market/pair'
import { fieldLocks } from './fields/fieldLocks'
import { readStrategy, type StrategyConfigForm, type StrategyExtras } from './form'
import { settingsRules } from './formRules'
import { takenMode, type OpenSymbolOption } from './openSymbols'
import { isOrderSized } from './orderSize'
import { ALWAYS } from './runTime'

/** The settings of a new strategy, unless it says otherwise. */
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

/** Some pairs allow only combined positions. `pairs` says which ones, if it is given. */
export function buildStartFormFromDetail(
  reply: unknown,
  fallbackName = '',
  pairs: readonly OpenSymbolOption[] = [],
): DetailStartForm {
  const { name, description, form, lockedFields, engine, filters, categoryIds, labelIds } =
    readStrategy(reply)
  const settings = { ...DEFAULT_START_FORM, ...form }
  const locks = fieldLocks(lockedFields)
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

/** What the user still has to fill in, as a text; null if the form is complete. */
export function validateStartForm(form: StrategyConfigForm): string | null {
  const { leverage, order, runTime } = settingsRules(form)
  if (leverage()) return $tr('strategy_backtest_pages_text54')
  if (order()) {
    if (form.order.mode === 'percent') return $tr('strategy_trade_percent_required')
    return $tr(isOrderSized(form.order) ? order() : 'strategy_backtest_pages_text54')
  }
  return runTime() ? $tr(runTime()) : null
}
