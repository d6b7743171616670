import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import type { StrategyFilter } from './filters'
import { AMOUNT_FIELDS, normalizeStrategyForm, type StrategyConfigForm } from './form'
import { hasOrderPercent } from './orderInput'

/** What a strategy starts with where it says nothing itself; the choices in the current language. */
export function defaultStartForm(): StrategyConfigForm {
  const no = $tr('strategy_index_pages_text139')
  return {
    symbol: 'BTC/USDT',
    period: '15m',
    openMode: $tr('strategy_detail_pages_text112'),
    tradeMode: $tr('strategy_trade_mode_isolated_separated'),
    orderInputMode: 'quote',
    orderQuantityPercent: '0',
    positionSize: '1',
    leverage: '10',
    initialMargin: '100',
    entryCost: '',
    takeProfit: '3',
    stopLoss: '3',
    maxPositions: '1',
    maxOrders: '10',
    maxLossStreak: '5',
    autoCancelOrder: no,
    autoCloseOpposite: no,
    reverseOpen: no,
    exitExecutionMode: 'exchange_tpsl',
    runMode: $tr('strategy_index_pages_text140'),
    startTime: '08:45',
    endTime: '12:45',
  }
}

/** A strategy of the service, ready to be started. */
export interface DetailStartForm {
  strategyName: string
  strategyDescription: string
  form: StrategyConfigForm
  filters: StrategyFilter[]
}

export function buildStartFormFromDetail(reply: unknown, fallbackName = ''): DetailStartForm {
  const { name, form, filters } = normalizeStrategyForm(reply)
  const defaults = defaultStartForm()
  // One whole coin is nobody's usual order: a strategy that counts in coins and names no size asks for it.
  if (form.orderInputMode === 'base') defaults.positionSize = ''
  return {
    strategyName: name.trim() || fallbackName.trim() || 'Strategy',
    strategyDescription: fieldsOf(unwrapData(reply)).text('description', 'desc'),
    form: { ...defaults, ...form },
    filters,
  }
}

/** What the user still has to fill in, as a text for them; null when the form is complete. */
export function validateStartForm(form: StrategyConfigForm): string | null {
  const isMissing = (...names: (keyof StrategyConfigForm)[]) => names.some((name) => !form[name]?.trim())

  if (isMissing('leverage')) return $tr('strategy_backtest_pages_text54')
  if (form.orderInputMode === 'percent') {
    const isSet = hasOrderPercent(form.orderQuantityPercent) && !isMissing('initialMargin')
    if (!isSet) return $tr('strategy_trade_percent_required')
  } else if (isMissing(AMOUNT_FIELDS[form.orderInputMode])) {
    return $tr('strategy_backtest_pages_text54')
  }
  if (isMissing('takeProfit', 'stopLoss', 'maxOrders', 'maxLossStreak')) {
    return $tr('strategy_backtest_pages_text55')
  }
  const isNoTime = form.startTime && form.startTime === form.endTime
  return isNoTime ? $tr('strategy_start_strategy_pages_text18') : null
}
