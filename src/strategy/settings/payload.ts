import type { Id } from '@/api/client'
import { readNumber, toWireId } from '@/api/fields'
import { compactBody } from '@/api/reply'
import { descriptionToSend } from '@/strategy/record/description'
import { tpSlMode } from './exits'
import { serializeFilters } from './filters'
import type { StrategyConfigForm, StrategyExtras } from './form'
import { orderSizeBody } from './orderSize'
import { leavesExits } from './startExits'

/** A strategy on its way to the service: the known settings of the form, and everything else. */
export interface StrategyToSave extends Partial<StrategyConfigForm>, StrategyExtras {
  name?: string
  description?: string
  templateId?: Id
  tags?: string | string[]
  source?: 'user' | 'ai_generated'
}

/** These fill what a request for a new strategy leaves out. */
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

/** For these, the service distinguishes between "none" and "unchanged". */
const KEPT_WHEN_NULL = ['initial_margin', 'entry_cost', 'order_quantity_value']

export const compactPayload = <T>(body: T) => compactBody(body, { preserveNullKeys: KEPT_WHEN_NULL })

/** The body for a new strategy, which must be complete. */
export function buildStrategyPayload(strategy: StrategyToSave = {}) {
  const description = descriptionToSend(strategy.description, strategy.symbol)
  return { exchange: 'WEEX', ...strategyBody({ ...strategy, description }, NEW_STRATEGY) }
}

/** The body for an update. Anything that `strategy` doesn't mention stays as it is at the service. */
export const buildStrategyUpdate = (strategy: StrategyToSave) => strategyBody(strategy)

/** An update that also starts the strategy of `row`. Its exits go along as they show. */
export const buildStartUpdate = (strategy: StrategyToSave, row: object) =>
  buildStrategyUpdate(
    leavesExits(strategy, row) ? { ...strategy, takeProfit: undefined, stopLoss: undefined } : strategy,
  )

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
    // A strategy without its own code runs on its filters' code.
    strategy_code: strategy.strategyCode ?? filters.flatMap(({ code }) => code.trim() || []).join('\n\n'),
    source: strategy.source,
  })
}

/** The settings that strategies and backtests have in common. */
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
    // A missing amount is sent too. Otherwise, the service's own number would get the new unit.
    ...(form.order && orderSizeBody(form.order, given.order ? null : undefined)),
    take_profit_pct: takeProfit,
    stop_loss_pct: stopLoss,
    tp_sl_mode: tpSlMode(takeProfit, stopLoss),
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
