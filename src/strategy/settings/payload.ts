import { fieldsOf, readFlag, readNumber, toWireId, type Fields } from '@/api/fields'
import { compactBody, firstDefined, hasValue, isPlainObject } from '@/api/reply'
import { normalizePositionMode, normalizeTradeMode, toRunDaysWire } from './choices'
import { serializeFilters } from './filters'
import { readLeverage, withConfig } from './form'
import { readOrderInput, toOrderInputWire } from './orderInput'

/** The service tells "none" from "unchanged" for these. */
const KEPT_WHEN_NULL = ['initial_margin', 'entry_cost', 'order_quantity_value']

export const compactPayload = <T>(body: T) => compactBody(body, { preserveNullKeys: KEPT_WHEN_NULL })

/**
 * The body of a create or a full update, from whatever describes the strategy: a form, rows of the service,
 * or {name, description, config} with a form as `config`. Only the keys that stand here are ever sent.
 */
export function buildStrategyPayload(input: object = {}) {
  const field = fieldsOf(mergeStrategyConfig(input))
  const tags = field.value('tags')
  return compactPayload({
    template_id: toWireId(field.value('template_id')),
    name: field.text('name', 'strategy_name', 'title') || 'Strategy',
    description: field.text('description') || `Created from ${field.text('symbol') || 'strategy'}`,
    category_ids: toIdList(field.value('category_ids')),
    label_ids: toIdList(field.value('label_ids')),
    tags: Array.isArray(tags) ? tags.join(',') : tags,
    ...tradeSettings(field),
    locked_fields: field.value('locked_fields'),
    strategy_code: strategyCodeOf(field),
    ...engineSettings(field),
    source: /^ai_generated$/i.test(field.line('source')) ? 'ai_generated' : 'user',
    accept_user_share_risk: field.value('accept_user_share_risk'),
  })
}

/** Lifts `config` to the top. Name, description, template and source are the input's own before the form's. */
export function mergeStrategyConfig(input: object): Record<string, unknown> {
  const own = fieldsOf(input)
  const config = own.value('config')
  if (!isPlainObject(config)) return { ...input }
  const nested = fieldsOf(config)
  return {
    ...withConfig(input, config),
    template_id: firstDefined(own.value('template_id'), nested.value('template_id')),
    name: firstDefined(own.value('name'), nested.value('name')),
    description: firstDefined(own.value('description'), nested.value('description')),
    source: own.value('source'),
  }
}

/** What a strategy and a backtest say alike about trading. */
export function tradeSettings(field: Fields) {
  const number = (fallback: number, ...names: string[]) => field.number(...names) ?? fallback
  const flag = (...names: string[]) => readFlag(field.value(...names)) ?? false
  const takeProfit = number(0, 'take_profit_pct', 'takeProfit')
  const stopLoss = number(0, 'stop_loss_pct', 'stopLoss')
  return {
    exchange: field.text('exchange') || 'WEEX',
    symbol: field.text('symbol') || 'BTC/USDT',
    timeframe: field.text('timeframe', 'period') || '15m',
    leverage: readNumber(readLeverage(field)) ?? 1,
    position_mode: normalizePositionMode(field.value('position_mode', 'openMode')),
    trade_mode: normalizeTradeMode(field.value('trade_mode')),
    ...orderAmount(field),
    take_profit_pct: takeProfit,
    stop_loss_pct: stopLoss,
    tp_sl_mode: resolveTpSlMode(field.line('tp_sl_mode'), takeProfit, stopLoss),
    max_positions: number(1, 'max_positions'),
    max_orders_limit: number(1, 'max_orders_limit', 'maxOrders'),
    max_consecutive_losses: number(0, 'max_consecutive_losses', 'maxLossStreak'),
    auto_cancel_orders: flag('auto_cancel_orders', 'autoCancelOrder'),
    auto_close_reverse: flag('auto_close_reverse', 'autoCloseOpposite'),
    reverse_position: flag('reverse_position', 'reverseOpen'),
    exit_execution_mode: field.value('exit_execution_mode') ?? 'exchange_tpsl',
    run_days: toRunDaysWire(field.value('run_days', 'runMode')),
    run_time_start: field.text('run_time_start', 'startTime') || '00:00',
    run_time_end: field.text('run_time_end', 'endTime') || '23:59',
    filters_config: filtersConfigOf(field),
  }
}

export function engineSettings(field: Fields) {
  return {
    engine: field.value('engine') ?? 'pine',
    pine_source: field.value('pine_source'),
    pine_version: field.value('pine_version'),
  }
}

/**
 * The service takes one amount, named by mode and unit. A share of the balance goes as the USDT that it came
 * to, with the share beside it.
 */
function orderAmount(field: Fields) {
  const { mode, margin, cost, percent } = readOrderInput(field)
  const wire = toOrderInputWire(mode)
  const amount = {
    order_input_mode: wire.orderInputMode,
    order_quantity_unit: wire.orderQuantityUnit,
    order_quantity_value: null as number | null | undefined,
    order_quantity_percent: 0,
    initial_margin: null as number | null | undefined,
    entry_cost: null as number | null | undefined,
    position_count: 1,
  }
  if (mode === 'cost') return { ...amount, entry_cost: readNumber(cost) }

  const value = field.value('order_quantity_value')
  if (mode === 'quote' || mode === 'percent')
    return {
      ...amount,
      order_quantity_value: readNumber(firstDefined(value, margin)),
      initial_margin: readNumber(firstDefined(margin, value)),
      order_quantity_percent: mode === 'percent' ? (readNumber(percent) ?? 0) : 0,
    }

  const size = readNumber(field.value('order_quantity_value', 'position_count', 'positionSize'))
  const contracts = readNumber(field.value('position_count', 'positionSize', 'order_quantity_value'))
  return {
    ...amount,
    order_quantity_value: size,
    position_count: mode === 'contracts' ? (contracts ?? 1) : 1,
  }
}

function resolveTpSlMode(mode: string, takeProfit: number, stopLoss: number): string {
  const given = mode.toLowerCase()
  if (['tp_only', 'sl_only', 'both', 'none'].includes(given)) return given
  if (takeProfit > 0) return stopLoss > 0 ? 'both' : 'tp_only'
  return stopLoss > 0 ? 'sl_only' : 'none'
}

function filtersConfigOf(field: Fields): string | undefined {
  const config = field.value('filters_config')
  if (!hasValue(config)) return serializeFilters(field.value('filters'))
  return typeof config === 'string' ? config : JSON.stringify(config)
}

/** A strategy without code of its own runs on that of its filters. */
function strategyCodeOf(field: Fields): string | undefined {
  const code = field.text('strategy_code', 'code')
  if (code) return code
  const codes = field.list('filters').map((filter) => fieldsOf(filter).line('code', 'strategy_code'))
  return codes.filter(Boolean).join('\n\n') || undefined
}

function toIdList(value: unknown): unknown[] {
  const ids = (Array.isArray(value) ? value : [])
    .map((item) => (isPlainObject(item) ? item.id : item))
    .filter(hasValue)
    .map((id) => readNumber(id) ?? id)
  return [...new Set(ids)]
}
