import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { latestFirst } from './latestFirst'
import { readSide, type Side } from './side'

/** An order that a strategy has sent to the exchange, to open or close a position. */
export interface StrategyTradeOrder {
  id: string
  strategyName: string
  /** In any of the exchange's forms, for `formatStrategySymbol`. */
  productCode: string
  /** "OPEN", "CLOSE" or one of the service's own words. */
  action: string
  side: Side | null
  /** "MARKET" or one of the service's own words. */
  type: string
  size: number | null
  leverage: number | null
  /** "pending", "holding", "success", "failed", "reconciled" or one of the service's own words. */
  status: string
  /** The exchange's own message about it. */
  exchangeMessage: string
  /** In USDT. Only an order that closes a position has one. */
  realizedPnl: number | null
  openPrice: number | null
  closePrice: number | null
  /** In the service's own form. */
  createdAt: string
}

/** A page of the orders of a strategy, the latest first. New ones push the others to later pages. */
export async function fetchTradeOrders(id: string, page: number, size: number) {
  const rows = findList(await strategyApi.getTradeOrders(id, { page, page_size: size }))
  return { rows: rows && latestFirst(rows.filter(isPlainObject).map(readTradeOrder)), received: rows?.length }
}

export function readTradeOrder(row: unknown): StrategyTradeOrder {
  const field = fieldsOf(row)
  return {
    id: field.id('id', 'client_order_id') || JSON.stringify(row),
    strategyName: field.line('strategy_name') || fieldsOf(field.record('strategy')).line('name'),
    productCode: field.line('symbol', 'product_code'),
    action: field.line('side'),
    side: readSide(field.line('position_side')),
    type: field.line('order_type'),
    size: field.number('size'),
    leverage: field.number('leverage'),
    status: field.line('status'),
    exchangeMessage: field.line('upstream_msg'),
    realizedPnl: field.number('realized_pnl'),
    openPrice: field.number('open_price'),
    closePrice: field.number('close_price'),
    createdAt: field.line('created_at'),
  }
}
