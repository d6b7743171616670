import { tradeResult } from '@/account/records/tradeResult'
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { serviceNow } from '@/platform/serviceTime'
import { formatTime } from '@/platform/time'
import type { OrderBatch, StrategyOrder } from '@/strategy/trades/orders'
import { readSide } from '@/strategy/trades/side'
import { ENTRY_PRICES, readPrice, type OpenPosition } from './positions'

/** A trade of the report as an order, with the time that sorts it in the list. */
export interface TimedOrder {
  order: StrategyOrder
  time: number
}

const RESULTS: Record<string, string> = {
  profit: 'win',
  win: 'win',
  winning: 'win',
  盈利: 'win',
  loss: 'lose',
  lose: 'lose',
  losing: 'lose',
  亏损: 'lose',
}

/** The service's own word counts. If it isn't a known one, the sign of the profit does. */
const resultOf = (word: string, pnl: number | null) =>
  RESULTS[word.toLowerCase()] ?? (!pnl ? 'flat' : pnl > 0 ? 'win' : 'lose')

const written = (time: number | null) => (time ? formatTime(time, '{y}-{m}-{d} {h}:{i}:{s}', 'shanghai') : '')

function orderOfPosition(position: OpenPosition, index: number): TimedOrder {
  const { pair, side, entryPrice, pnl, roe, openedAt } = position
  const order: StrategyOrder = {
    id: `open-${pair}-${index}`,
    pair,
    period: '',
    side,
    status: 'open',
    exitReason: '',
    entryTime: written(openedAt),
    exitTime: '',
    entryPrice,
    exitPrice: null,
    pnl,
    // It has no result yet.
    beforeFees: false,
    returnPct: roe,
    holdMinutes: openedAt && (serviceNow() - openedAt) / 60_000,
    batches: [],
  }
  return { order, time: openedAt ?? Infinity }
}

/** Open positions and closed trades in one list, the latest first. */
export const ordersOfReport = (positions: readonly OpenPosition[], trades: readonly TimedOrder[]) =>
  [...positions.map(orderOfPosition), ...trades]
    // Two unknown times count as equal, because their difference isn't a number.
    .sort((a, b) => b.time - a.time || 0)
    .map(({ order }) => order)

/** A report without fees may still have the trades' results after fees. They don't add up to its profit. */
function readResult(field: Fields, includesFees: boolean) {
  const net = field.number('pnl', 'realized_pnl', 'profit')
  const gross = field.number('gross_pnl')
  return includesFees ? tradeResult(net, gross) : tradeResult(null, gross ?? net)
}

export function readClosedTrade(row: unknown, index: number, includesFees: boolean): TimedOrder {
  const field = fieldsOf(row, 'shanghai')
  const openedAt = field.time('opened_at', 'entry_time')
  const closedAt = field.time('closed_at', 'exit_time')
  const result = readResult(field, includesFees)
  const isCycle = field.line('type').toLowerCase() === 'cycle'
  const order: StrategyOrder = {
    // Doesn't change when newer trades come before it.
    id: field.id('id', 'cycle_id') || `${openedAt}-${closedAt}-${closedAt ? '' : index}`,
    pair: '',
    period: '',
    side: readSide(field.line('side', 'direction')),
    status: resultOf(field.line('result', 'status'), result.pnl),
    exitReason: field.line('exit_reason').toLowerCase(),
    entryTime: written(openedAt),
    exitTime: written(closedAt),
    entryPrice: readPrice(field, ENTRY_PRICES),
    exitPrice: readPrice(field, [
      'close_price',
      'exit_price',
      'close_avg_price',
      'avg_close_price',
      'mark_price',
    ]),
    ...result,
    returnPct: field.number('return_pct'),
    holdMinutes: field.number('hold_minutes'),
    batches: isCycle ? field.list('orders').filter(isPlainObject).map(readCycleOrder) : [],
    batchCount: field.number('batch_count'),
  }
  return { order, time: closedAt || openedAt || 0 }
}

function readCycleOrder(row: unknown): OrderBatch {
  const field = fieldsOf(row, 'shanghai')
  const closes = field.line('action').toUpperCase() === 'CLOSE'
  return {
    index: closes ? null : (field.number('batch_index') ?? 0),
    isLimit: field.line('order_type').toUpperCase() === 'LIMIT',
    plannedPrice: field.number('order_price'),
    price: field.number('fill_price'),
    size: field.line('filled_size') || '0',
    status: field.line('order_status', 'status'),
    filledAt: field.time('filled_at') || null,
  }
}
