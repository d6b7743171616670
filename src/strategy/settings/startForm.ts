import { $tr } from '@/locale'
import { normalizeMarketPair } from '@/market/pair'
import { fieldLocks } from './fields/fieldLocks'
import { normalizeStrategyForm, type StrategyConfigForm, type StrategyExtras } from './form'
import { settingsRules } from './formRules'

/** What a strategy starts with where it says nothing itself. */
export const DEFAULT_START_FORM: Readonly<StrategyConfigForm> = {
  symbol: 'BTC/USDT',
  period: '15m',
  openMode: 'both',
  tradeMode: 'isolated_separated',
  // Every form begins with this very record.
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
  runMode: '[1]',
  startTime: '08:45',
  endTime: '12:45',
}

/** A strategy of the service, ready to be started. */
export interface DetailStartForm extends Omit<StrategyExtras, 'lockedFields'> {
  strategyName: string
  strategyDescription: string
  form: StrategyConfigForm
}

export function buildStartFormFromDetail(reply: unknown, fallbackName = ''): DetailStartForm {
  const { name, description, form, lockedFields, ...rest } = normalizeStrategyForm(reply)
  const { engine, filters, categoryIds, labelIds } = rest
  const settings = { ...DEFAULT_START_FORM, ...form }
  // As in the list of pairs: the service also writes BTCUSDT. A locked one goes back as it came.
  if (!fieldLocks(lockedFields).symbol) settings.symbol = normalizeMarketPair(settings.symbol)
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

/** What the user still has to fill in, as a text for them; null when the form is complete. */
export function validateStartForm(form: StrategyConfigForm): string | null {
  const { leverage, order, runTime } = settingsRules(form)
  const isMissing = (...names: ('takeProfit' | 'stopLoss' | 'maxOrders' | 'maxLossStreak')[]) =>
    names.some((name) => !form[name].trim())

  if (leverage()) return $tr('strategy_backtest_pages_text54')
  if (order())
    return $tr(
      form.order.mode === 'percent' ? 'strategy_trade_percent_required' : 'strategy_backtest_pages_text54',
    )
  // A limit of 0 is none: the service takes it, though nobody can enter it here.
  if (isMissing('takeProfit', 'stopLoss', 'maxOrders', 'maxLossStreak'))
    return $tr('strategy_backtest_pages_text55')
  return runTime() ? $tr(runTime()) : null
}
