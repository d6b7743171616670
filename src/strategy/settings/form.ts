import { fieldsOf, type Fields } from '@/api/fields'
import { compactBody, hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { positionModeLabel, runDaysLabel, tradeModeLabel, yesNoLabel } from './choices'
import { normalizeFilters, type StrategyFilter } from './filters'
import { formatDecimal, hasOrderPercent, readOrderInput, type OrderInputMode } from './orderInput'

/**
 * A strategy's configuration while it is edited. Numbers are texts, "" where nothing is set, and choices are
 * the texts of their options; `orderInputMode` and `exitExecutionMode` are codes.
 */
export interface StrategyConfigForm {
  symbol: string
  period: string
  openMode: string
  tradeMode: string
  orderInputMode: OrderInputMode
  orderQuantityPercent: string
  /** Coins or contracts. */
  positionSize: string
  leverage: string
  initialMargin: string
  entryCost: string
  takeProfit: string
  stopLoss: string
  maxPositions?: string
  maxOrders: string
  maxLossStreak: string
  autoCancelOrder: string
  autoCloseOpposite: string
  reverseOpen: string
  exitExecutionMode: string
  /** A run-days text, or a day list such as "[2,4]". */
  runMode: string
  startTime: string
  endTime: string
  /** In percent. */
  feeRate?: string
  engine?: string
  strategyCode?: string
  pineSource?: string
  pineVersion?: string
}

/** Where the form keeps the amount of an order, by its mode. */
export const AMOUNT_FIELDS = {
  base: 'positionSize',
  contracts: 'positionSize',
  cost: 'entryCost',
  quote: 'initialMargin',
  percent: 'initialMargin',
} as const

export interface StrategyForm {
  id: string
  name: string
  /** Only what the strategy has: it is laid over the defaults of a screen. */
  form: Partial<StrategyConfigForm>
  filters: StrategyFilter[]
}

/** A strategy of the service as a form. */
export function normalizeStrategyForm(reply: unknown): StrategyForm {
  const row = unwrapData(reply)
  const own = fieldsOf(row)
  const field = fieldsOf(withConfig(row, own.record('config', 'strategy_config', 'default_config')))
  const feeRate = field.number('fee_rate')
  return {
    id: own.id('id', 'strategy_id'),
    name: own.text('name', 'strategy_name', 'title'),
    form: compactBody({
      ...readTradeSettings(field),
      exitExecutionMode: asText(field.value('exit_execution_mode')),
      startTime: timeOfDay(field.value('run_time_start', 'startTime')),
      endTime: timeOfDay(field.value('run_time_end', 'endTime')),
      feeRate: feeRate === null ? undefined : toNumberText(feeRate * 100),
      engine: asText(field.value('engine')),
      strategyCode: asText(field.value('strategy_code', 'code')),
      pineSource: asText(field.value('pine_source')),
      pineVersion: asText(field.value('pine_version')),
    }),
    filters: normalizeFilters(field.value('filters_config', 'filters')),
  }
}

/** The settings that a strategy and its backtests share. */
export function readTradeSettings(field: Fields): Partial<StrategyConfigForm> {
  const { mode, margin, cost, percent } = readOrderInput(field)
  const sized = mode === 'base' || mode === 'contracts'
  return {
    symbol: asText(field.value('symbol', 'coin')),
    period: asText(field.value('timeframe', 'period', 'interval')),
    openMode: positionModeLabel(field.value('position_mode', 'openMode')),
    tradeMode: tradeModeLabel(field.value('trade_mode')),
    orderInputMode: mode,
    orderQuantityPercent: hasOrderPercent(percent) ? toNumberText(percent) : undefined,
    positionSize: sized
      ? toNumberText(field.value('order_quantity_value', 'position_count', 'positionSize'))
      : undefined,
    leverage: toNumberText(readLeverage(field)),
    initialMargin: toNumberText(
      mode === 'quote' ? field.value('order_quantity_value', 'initial_margin') : margin,
    ),
    entryCost: toNumberText(cost),
    takeProfit: toNumberText(field.value('take_profit_pct', 'takeProfit')),
    stopLoss: toNumberText(field.value('stop_loss_pct', 'stopLoss')),
    maxPositions: toNumberText(field.value('max_positions')),
    maxOrders: toNumberText(field.value('max_orders_limit', 'maxOrders')),
    maxLossStreak: toNumberText(field.value('max_consecutive_losses', 'maxLossStreak')),
    autoCancelOrder: yesNoLabel(field.value('auto_cancel_orders', 'autoCancelOrder')),
    autoCloseOpposite: yesNoLabel(field.value('auto_close_reverse', 'autoCloseOpposite')),
    reverseOpen: yesNoLabel(field.value('reverse_position', 'reverseOpen')),
    runMode: runDaysLabel(field.value('run_days', 'runMode')),
  }
}

/** A nested configuration counts before the record that holds it, but only with what it says. */
export const withConfig = (row: unknown, config: unknown): Record<string, unknown> => ({
  ...(isPlainObject(row) ? row : {}),
  ...(isPlainObject(config) ? compactBody(config) : {}),
})

/** Some replies write 10 as "10x". */
export const readLeverage = (field: Fields) => field.line('leverage').replace(/x$/i, '')

/** Eight decimals are what the exchange takes: fewer would change a size on its way through the form. */
export const toNumberText = (value: unknown) => formatDecimal(value, 8) || undefined

/** The first hours and minutes in a text: 8:5 is 08:05. */
export function timeOfDay(value: unknown): string | undefined {
  const [, hours, minutes] = /(\d{1,2}):(\d{1,2})/.exec(String(value ?? '')) ?? []
  return hours && minutes && `${hours.padStart(2, '0')}:${minutes.padStart(2, '0')}`
}

const asText = (value: unknown) => (hasValue(value) ? String(value) : undefined)
