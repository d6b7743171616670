import type { Id } from '@/api/client'
import { CallError } from '@/api/failure'
import { fieldsOf, readFlag, readJson, toWireId, type Fields } from '@/api/fields'
import { compactBody, hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { readDescription } from '@/strategy/record/description'
import { decimalText } from '@/ui/decimal'
import { exitsLeftOut, NO_EXITS, type Exits } from './exits'
import { normalizeFilters, type StrategyFilter } from './filters'
import {
  DIRECTIONS,
  EXIT_MODES,
  NOT_CHOSEN,
  readOption,
  readRunDays,
  TRADE_MODES,
  type Direction,
  type ExitMode,
  type RunDays,
  type TradeMode,
} from './options'
import { readOrderSize, type OrderSize } from './orderSize'

/**
 * A strategy's settings while they are edited. Choices are the service's codes, whose texts are in `options.ts`.
 * Numbers are decimal texts, "" if nothing is set.
 */
export interface StrategyConfigForm extends Exits {
  symbol: string
  period: string
  openMode: Direction
  tradeMode: TradeMode
  order: OrderSize
  leverage: string
  maxPositions?: string
  maxOrders: string
  maxLossStreak: string
  autoCancelOrder: boolean
  autoCloseOpposite: boolean
  reverseOpen: boolean
  exitExecutionMode: ExitMode
  runMode: RunDays
  startTime: string
  endTime: string
  /** In percent. */
  feeRate?: string
  strategyCode?: string
  pineSource?: string
  pineVersion?: string
}

/** What a strategy has besides its settings. If the record doesn't mention a list, it is undefined, not empty. */
export interface StrategyExtras {
  engine?: string
  filters?: StrategyFilter[]
  categoryIds?: Id[]
  labelIds?: Id[]
  lockedFields?: string[]
}

export interface StrategyForm extends StrategyExtras {
  id: string
  name: string
  description: string
  /** Only what the strategy itself has. A screen lays it over its defaults. */
  form: Partial<StrategyConfigForm>
  /** Which exits it has, in the service's own word: see `readStrategy`. */
  tpSlMode?: string
}

/**
 * The record of a strategy to edit or start. It must contain settings: otherwise, defaults would trade with real
 * money, and on another coin.
 */
export function strategyRowOf(reply: unknown): object {
  const row = unwrapData(reply)
  if (!isPlainObject(row) || !isConfigured(row)) throw new CallError($tr('strategy_index_pages_text87'))
  return row
}

const PLACES = ['symbol', 'coin', 'config', 'strategy_config', 'default_config', 'martingale_config']
export const isConfigured = (row: object) => hasValue(fieldsOf(row).value(...PLACES))

/** Nobody has chosen these, so they aren't sent. */
const UNSAID: Partial<StrategyConfigForm> = {
  symbol: '',
  period: '',
  openMode: NOT_CHOSEN,
  tradeMode: NOT_CHOSEN,
  maxPositions: '',
  maxOrders: '',
  maxLossStreak: '',
  exitExecutionMode: NOT_CHOSEN,
  runMode: NOT_CHOSEN,
  startTime: '',
  endTime: '',
}

/**
 * A strategy exactly as the service has it, so that no default of a screen replaces what it leaves open. An exit
 * without a percentage means that there is none.
 */
export function readStrategy(reply: unknown): StrategyForm {
  const strategy = normalizeStrategyForm(reply)
  const exits = exitsLeftOut(strategy.tpSlMode)
  return { ...strategy, form: { ...UNSAID, ...NO_EXITS, ...strategy.form, ...exits } }
}

/** Reads a strategy from the service. Also reads what earlier versions have stored, in either language. */
export function normalizeStrategyForm(reply: unknown): StrategyForm {
  const data = unwrapData(reply)
  const row = isPlainObject(data) ? data : {}
  const own = fieldsOf(row)
  const config = own.record('config', 'strategy_config', 'default_config')
  // A nested configuration comes before the record around it, but only for what it contains.
  const field = fieldsOf({ ...row, ...compactBody(config) })
  const feeRate = field.number('fee_rate')
  return {
    id: own.id('id', 'strategy_id'),
    name: own.text('name', 'strategy_name', 'title'),
    description: readDescription(own.text('description', 'desc')),
    form: compactBody<Partial<StrategyConfigForm>>({
      ...readTradeSettings(field),
      order: readOrderSize(row, config),
      exitExecutionMode: readOption(EXIT_MODES, field.value('exit_execution_mode')),
      startTime: timeOfDay(field.value('run_time_start', 'startTime')),
      endTime: timeOfDay(field.value('run_time_end', 'endTime')),
      feeRate: feeRate === null ? undefined : decimalText(feeRate * 100),
      strategyCode: asText(field.value('strategy_code', 'code')),
      pineSource: asText(field.value('pine_source')),
      pineVersion: asText(field.value('pine_version')),
    }),
    tpSlMode: asText(field.value('tp_sl_mode')),
    engine: asText(field.value('engine')),
    filters: readFilters(field.value('filters_config', 'filters')),
    categoryIds: readIds(field, 'category_ids', 'categories'),
    labelIds: readIds(field, 'label_ids', 'labels', 'strategy_labels', 'label_list'),
    lockedFields: readTexts(field.value('locked_fields')),
  }
}

/** The settings that strategies and backtests share, except for the order size. */
export function readTradeSettings(field: Fields): Partial<StrategyConfigForm> {
  return {
    symbol: asText(field.value('symbol', 'coin')),
    period: asText(field.value('timeframe', 'period', 'interval')),
    openMode: readOption(DIRECTIONS, field.value('position_mode', 'openMode')),
    tradeMode: readOption(TRADE_MODES, field.value('trade_mode')),
    leverage: decimalText(readLeverage(field)),
    takeProfit: decimalText(field.value('take_profit_pct', 'takeProfit')),
    stopLoss: decimalText(field.value('stop_loss_pct', 'stopLoss')),
    maxPositions: decimalText(field.value('max_positions')),
    maxOrders: decimalText(field.value('max_orders_limit', 'maxOrders')),
    maxLossStreak: decimalText(field.value('max_consecutive_losses', 'maxLossStreak')),
    autoCancelOrder: readFlag(field.value('auto_cancel_orders', 'autoCancelOrder')),
    autoCloseOpposite: readFlag(field.value('auto_close_reverse', 'autoCloseOpposite')),
    reverseOpen: readFlag(field.value('reverse_position', 'reverseOpen')),
    runMode: readRunDays(field.value('run_days', 'runMode')),
  }
}

/** Some replies write 10 as "10x". */
export const readLeverage = (field: Fields) => field.line('leverage').replace(/\s*x$/i, '')

/** The first time of day in a text: 8:5 is 08:05. */
export function timeOfDay(value: unknown): string | undefined {
  const [, hours, minutes] = /(\d{1,2}):(\d{1,2})/.exec(String(value ?? '')) ?? []
  return hours && minutes && `${hours.padStart(2, '0')}:${minutes.padStart(2, '0')}`
}

/**
 * From a list of ids, or else from rows with ids. Undefined if one of them has no id, because a save would lose it.
 */
function readIds(field: Fields, ids: string, ...rows: string[]): Id[] | undefined {
  const named = readJson(field.value(ids))
  const list = Array.isArray(named) ? named : readJson(field.value(...rows))
  if (!Array.isArray(list)) return undefined
  const found = list.map((item) =>
    toWireId(isPlainObject(item) ? fieldsOf(item).id('id', 'label_id') : list === named ? item : undefined),
  )
  return found.every(hasValue) ? [...new Set(found as Id[])] : undefined
}

function readFilters(value: unknown): StrategyFilter[] | undefined {
  return Array.isArray(readJson(value)) ? normalizeFilters(value) : undefined
}

function readTexts(value: unknown): string[] | undefined {
  const list = readJson(value)
  return Array.isArray(list) ? list.map(String) : undefined
}

const asText = (value: unknown) => (hasValue(value) ? String(value) : undefined)
