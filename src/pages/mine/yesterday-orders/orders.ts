import { keptForUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { readTime } from '@/platform/time'
import { readTradeOrder, type StrategyTradeOrder } from '@/strategy/trades/tradeOrders'

/** The last answers, for when the page opens again. */
export const keptOrders = keptForUser<Awaited<ReturnType<typeof fetchYesterdaysOrders>>>()

/** A page of what the user's strategies sent to the exchange yesterday, by the service's days. */
export async function fetchYesterdaysOrders(page: number, size: number) {
  const reply = await strategyApi.getMyTradeOrders({ page, page_size: size, date: 'yesterday' })
  return {
    rows: findList(reply)?.filter(isPlainObject).map(readOrder) ?? null,
    total: fieldsOf(unwrapData(reply)).number('total'),
  }
}

/** The times in this list name no zone. They are in UTC. What is still pending a day later is an open position. */
export function readOrder(row: Record<string, unknown>): StrategyTradeOrder {
  const order = readTradeOrder(row)
  const time = readTime(order.createdAt, 'utc')
  return {
    ...order,
    status: order.status === 'pending' ? 'holding' : order.status,
    createdAt: time === null ? order.createdAt : new Date(time).toISOString(),
  }
}
