import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeMarketPair } from '@/market/pair'
import { readSide, type Side } from './side'

/** What a strategy did with one position, from its opening on. */
export interface StrategyOrder {
  id: string
  pair: string
  period: string
  side: Side | null
  /** "win", "lose", "flat", "open" or a word of the service. */
  status: string
  /** "take_profit", "stop_loss", "signal", "holding" or a word of the service. */
  exitReason: string
  /** Times as the service has written them, for `writtenTime`. */
  entryTime: string
  exitTime: string
  entryPrice: number | null
  exitPrice: number | null
  /** In USDT, before fees. */
  pnl: number | null
  returnPct: number | null
  /** How long the position was held, or is so far. */
  holdMinutes: number | null
  /** The orders of a martingale position, the first entry first. */
  batches: OrderBatch[]
  /** As the service counts them; planned ones don't count. */
  batchCount?: number | null
}

export interface OrderBatch {
  /** 0 is the first entry; the order that closed the position has none. */
  index: number | null
  isLimit: boolean
  price: number | null
  size: string
  /** In milliseconds. */
  filledAt: number | null
  /** Where it was planned, and what has become of it, as far as the service says so. */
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
  /** Back from now; without it, as far as the service thinks fit. */
  days?: number
  direction?: Side
  status?: 'win' | 'lose'
}

/** A page of a strategy's orders, the latest first. `rows` is null where the reply doesn't say whether there are any. */
export async function fetchStrategyOrders(id: string, query: OrderQuery) {
  const reply = await strategyApi.getOrderHistory(id, query)
  const field = fieldsOf(unwrapData(reply))
  const summary = fieldsOf(field.record('summary'))
  return {
    rows: findList(reply)?.filter(isPlainObject).map(readStrategyOrder) ?? null,
    total: field.number('total'),
    /** The service may give fewer rows a page than it was asked for. */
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
  return {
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
    pnl: field.number('gross_pnl', 'pnl'),
    returnPct: field.number('return_pct'),
    holdMinutes: field.number('hold_minutes'),
    batches: field.list('batches').filter(isPlainObject).map(readBatch),
  }
}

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
