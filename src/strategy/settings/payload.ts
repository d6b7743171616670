import type { Id } from '@/api/client'
import { readNumber, toWireId } from '@/api/fields'
import { compactBody } from '@/api/reply'
import { tpSlMode, type Exits } from './exits'
import { serializeFilters } from './filters'
import type { StrategyConfigForm, StrategyExtras } from './form'
import { orderSizeBody } from './orderSize'

/** A strategy on its way to the service: settings of the form, as far as they are known, and what stands beside them. */
export interface StrategyToSave extends Partial<StrategyConfigForm>, StrategyExtras {
  name?: string
  description?: string
  templateId?: Id
  /** The exits of the strategy that it is made from. */
  tpSlMode?: string
  tags?: string | string[]
  source?: 'user' | 'ai_generated'
}

/** What a new strategy has where nothing else is said. */
export const NEW_STRATEGY: StrategyToSave = {
  name: 'Strategy',
  symbol: 'BTC/USDT',
  period: '15m',
  openMode: 'both',
  tradeMode: 'isolated_separated',
  order: { mode: 'quote', amount: '', percent: '' },
  leverage: '1',
  takeProfit: '0',
  stopLoss: '0',
  maxPositions: '1',
  maxOrders: '1',
  maxLossStreak: '0',
  autoCancelOrder: false,
  autoCloseOpposite: false,
  reverseOpen: false,
  exitExecutionMode: 'exchange_tpsl',
  runMode: '[1]',
  startTime: '00:00',
  endTime: '23:59',
  engine: 'pine',
  source: 'user',
  categoryIds: [],
  labelIds: [],
}

/** The service tells "none" from "unchanged" for these. */
const KEPT_WHEN_NULL = ['initial_margin', 'entry_cost', 'order_quantity_value']

export const compactPayload = <T>(body: T) => compactBody(body, { preserveNullKeys: KEPT_WHEN_NULL })

/** The body of a create: a complete strategy. */
export function buildStrategyPayload(strategy: StrategyToSave = {}) {
  const description = strategy.description || `Created from ${strategy.symbol || 'strategy'}`
  return { exchange: 'WEEX', ...strategyBody({ ...strategy, description }, NEW_STRATEGY) }
}

/** The body of an update: what `strategy` doesn't name stays at the service as it is. */
export const buildStrategyUpdate = (strategy: StrategyToSave) => strategyBody(strategy)

/** An update that starts. Until the user changes an exit, positions end as the strategy's `own` record says. */
export function buildStartUpdate(strategy: StrategyToSave, own: Partial<Exits>) {
  const isOwn = strategy.takeProfit === own.takeProfit && strategy.stopLoss === own.stopLoss
  return buildStrategyUpdate(isOwn ? { ...strategy, takeProfit: undefined, stopLoss: undefined } : strategy)
}

function strategyBody(given: StrategyToSave, defaults?: StrategyToSave) {
  const strategy = { ...defaults, ...compactBody(given) }
  const { tags, filters = [] } = strategy
  return compactPayload({
    template_id: toWireId(strategy.templateId),
    name: strategy.name,
    description: strategy.description,
    category_ids: strategy.categoryIds,
    label_ids: strategy.labelIds,
    tags: Array.isArray(tags) ? tags.join(',') : tags,
    ...settingsBody(given, defaults),
    locked_fields: strategy.lockedFields,
    // A strategy without code of its own runs on that of its filters.
    strategy_code: strategy.strategyCode ?? filters.flatMap(({ code }) => code.trim() || []).join('\n\n'),
    source: strategy.source,
  })
}

/** What a strategy and a backtest say alike. */
export function settingsBody(given: StrategyToSave, defaults?: StrategyToSave) {
  const form = { ...defaults, ...compactBody(given) }
  const number = (
    name: 'leverage' | 'takeProfit' | 'stopLoss' | 'maxPositions' | 'maxOrders' | 'maxLossStreak',
  ) => readNumber(form[name]) ?? readNumber(defaults?.[name])
  const takeProfit = number('takeProfit')
  const stopLoss = number('stopLoss')
  return {
    symbol: form.symbol,
    timeframe: form.period,
    leverage: number('leverage'),
    position_mode: form.openMode,
    trade_mode: form.tradeMode,
    // A missing amount is named too: left out, the service's own number would get the new unit.
    ...(form.order && orderSizeBody(form.order, given.order ? null : undefined)),
    take_profit_pct: takeProfit,
    stop_loss_pct: stopLoss,
    tp_sl_mode: tpSlMode(takeProfit, stopLoss, form.tpSlMode),
    max_positions: number('maxPositions'),
    max_orders_limit: number('maxOrders'),
    max_consecutive_losses: number('maxLossStreak'),
    auto_cancel_orders: form.autoCancelOrder,
    auto_close_reverse: form.autoCloseOpposite,
    reverse_position: form.reverseOpen,
    exit_execution_mode: form.exitExecutionMode,
    run_days: form.runMode,
    run_time_start: form.startTime,
    run_time_end: form.endTime,
    filters_config: form.filters && serializeFilters(form.filters),
    engine: form.engine,
    pine_source: form.pineSource,
    pine_version: form.pineVersion,
  }
}
