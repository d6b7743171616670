import { readNumber } from '@/api/fields'
import type { StrategyConfigForm } from './form'
import { hasOrderPercent, isOrderSized, type OrderSize } from './orderSize'

/**
 * The price range of a grid strategy. It isn't part of the form, because the service keeps it with the strategy
 * itself.
 */
export interface GridRange {
  upperPrice: string
  lowerPrice: string
  gridCount: string
}

const isNumberAtLeast = (value: string, least: number) =>
  (readNumber(value) ?? Number.NEGATIVE_INFINITY) >= least

const atLeast = (value: string, least: 0 | 1) =>
  isNumberAtLeast(value, least) ? '' : `strategy_field_from_${least}`

/**
 * What is wrong with each field of a form, as text keys; "" if a field is fine. A strategy may have no limit, although
 * users can't choose that here; `own` is the form before any changes.
 */
export const settingsRules = (
  form: StrategyConfigForm,
  own: () => StrategyConfigForm | null = () => null,
) => {
  const limit = (name: 'maxOrders' | 'maxLossStreak') => () =>
    form[name] === own()?.[name] ? '' : atLeast(form[name], 1)
  // These may be locked, and not known.
  const isHidden = (name: 'leverage' | 'takeProfit' | 'stopLoss') => !form[name] && own()?.[name] === ''
  const exit = (name: 'takeProfit' | 'stopLoss') => () => (isHidden(name) ? '' : atLeast(form[name], 0))
  return {
    leverage: () => (isHidden('leverage') ? '' : leverageRule(form.leverage)),
    order: () => (isOrderSized(form.order) ? wholeContracts(form.order) : missingAmount(form)),
    takeProfit: exit('takeProfit'),
    stopLoss: exit('stopLoss'),
    maxOrders: limit('maxOrders'),
    maxLossStreak: limit('maxLossStreak'),
    runTime: () =>
      form.startTime && form.startTime === form.endTime ? 'strategy_start_strategy_pages_text18' : '',
  }
}

/** The service accepts no other leverage. */
export function leverageRule(value: string): string {
  const leverage = readNumber(value) ?? 0
  return Number.isInteger(leverage) && leverage >= 1 && leverage <= 200 ? '' : 'strategy_edit_leverage_range'
}

/** A contract can't be split. */
const wholeContracts = ({ mode, amount }: OrderSize) =>
  mode !== 'contracts' || Number.isInteger(Number(amount)) ? '' : 'strategy_field_whole_contracts'

function missingAmount({ order: { mode, amount, percent } }: StrategyConfigForm): string {
  if (mode !== 'percent') return 'strategy_field_above_0'
  if (!hasOrderPercent(percent)) return 'strategy_trade_percent_required'
  // If the balance isn't known, there is no amount at all.
  return amount ? 'strategy_trade_percent_amount_invalid' : 'strategy_trade_percent_balance_unknown'
}

/** Only for a strategy whose name says that it is a grid. It trades without them, too. */
export const gridRules = (range: GridRange, isGrid: () => boolean) => ({
  lowerPrice: () => {
    const { lowerPrice, upperPrice } = range
    const isWrong = isGrid() && lowerPrice && upperPrice && Number(lowerPrice) >= Number(upperPrice)
    return isWrong ? 'strategy_start_strategy_pages_text16' : ''
  },
  gridCount: () =>
    isGrid() && range.gridCount && !isNumberAtLeast(range.gridCount, 2)
      ? 'strategy_start_strategy_pages_text17'
      : '',
})

/** The text at each field; "" if a field is fine. */
export type SettingsErrors = Record<
  keyof ReturnType<typeof settingsRules> | keyof ReturnType<typeof gridRules>,
  string
>

export const isGridName = (name: string) => /网格|grid/i.test(name)
