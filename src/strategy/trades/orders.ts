import { tradeResult, type TradeResult } from '@/account/records/tradeResult'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeMarketPair } from '@/market/pair'
import { formatServiceTime } from '@/platform/days'
import { readSide, type Side } from './side'

/** What a strategy did with one position, from its opening on. */
export interface StrategyOrder extends TradeResult {
  id: string
  pair: string
  period: string
  side: Side | null
  /** "win", "lose", "flat", "open" or one of the service's own words. */
  status: string
  /** "take_profit", "stop_loss", "signal", "holding" or one of the service's own words. */
  exitReason: string
  /** Times are by the service's clock, for `writtenTime`. */
  entryTime: string
  exitTime: string
  entryPrice: number | null
  exitPrice: number | null
  returnPct: number | null
  /** How long the position was held, or has been held so far. */
  holdMinutes: number | null
  /** The orders of a martingale position, the first entry first. */
  batches: OrderBatch[]
  /** The service's own count. Planned batches aren't included. */
  batchCount?: number | null
}

export interface OrderBatch {
  /** 0 is the first entry. The order that closed the position has none. */
  index: number | null
  isLimit: boolean
  price: number | null
  size: string
  /** In milliseconds. */
  filledAt: number | null
  /** The planned price and the status, if the service says them. */
  plannedPrice?: number | null
  status?: string
}

export interface OrderSummary {
  total: number | null
  win: number | null
  lose: number | null
  flat: number | null
  /** In percent. */
  winRate: number | null
}

interface OrderQuery {
  page: number
  size: number
  /** Counted back from now. Without it, the service decides. */
  days?: number
  direction?: Side
  status?: 'win' | 'lose'
}

/** A page of a strategy's orders, the latest first. `rows` is null if the reply doesn't say whether there are any. */
export async function fetchStrategyOrders(id: string, query: OrderQuery) {
  const reply = await strategyApi.getOrderHistory(id, query)
  const field = fieldsOf(unwrapData(reply))
  const summary = fieldsOf(field.record('summary'))
  return {
    rows: findList(reply)?.filter(isPlainObject).map(readStrategyOrder) ?? null,
    total: field.number('total'),
    /** The service may send fewer rows per page than it was asked for. */
    size: field.number('size') ?? undefined,
    summary: {
      total: summary.number('total'),
      win: summary.number('win'),
      lose: summary.number('lose'),
      flat: summary.number('flat'),
      winRate: summary.number('win_rate'),
    } satisfies OrderSummary,
  }
}

let unnamed = 0

export function readStrategyOrder(row: unknown): StrategyOrder {
  const field = fieldsOf(row)
  return onServiceClock({
    id: field.id('id') || `order-${++unnamed}`,
    pair: normalizeMarketPair(field.line('symbol')),
    period: field.line('timeframe'),
    side: readSide(field.line('direction')),
    status: field.line('status').toLowerCase(),
    exitReason: field.line('exit_reason').toLowerCase(),
    entryTime: field.line('entry_time'),
    exitTime: field.line('exit_time'),
    entryPrice: field.number('entry_price'),
    exitPrice: field.number('exit_price'),
    ...tradeResult(field.number('pnl'), field.number('gross_pnl')),
    returnPct: field.number('return_pct'),
    holdMinutes: field.number('hold_minutes'),
    batches: field.list('batches').filter(isPlainObject).map(readBatch),
  })
}

/** Even times that name their own zone show by the service's clock, like all others. */
const onServiceClock = (order: StrategyOrder): StrategyOrder => ({
  ...order,
  entryTime: formatServiceTime(order.entryTime),
  exitTime: formatServiceTime(order.exitTime),
})

function readBatch(row: unknown): OrderBatch {
  const field = fieldsOf(row)
  return {
    index: field.number('batch_index') ?? 0,
    isLimit: true,
    price: field.number('price'),
    size: field.line('size') || '0',
    filledAt: field.number('filled_at_ms') || null,
  }
}
