import { keptForUser } from '@/session/userState'
import { exchangeApi } from '@/api/exchange'
import { unwrapData } from '@/api/reply'
import { lacksName, learnContractNames } from './contracts'
import { readFill, readOrder, type Fill, type Order } from './orders'
import { readClosedPosition, type ClosedPosition } from './positions'
import { fetchWeexSnapshot, rowsOf } from './snapshot'

/** Past positions and orders on the user's account at WEEX. Null if the service doesn't say. */

/** The service returns this many positions at once, the newest first. */
export const MOST_POSITIONS = 200

/** The last answers, for screens that open again. */
export const keptPositions = keptForUser<ClosedPosition[]>()
export const keptOrders = keptForUser<Order[]>()

/** All that were opened before the given time, whenever they were closed. */
export async function fetchPositionHistory(before: number): Promise<ClosedPosition[] | null> {
  const page = { page_no: 0, page_size: MOST_POSITIONS, end_created_time: before }
  const rows = await namedRows(await exchangeApi.getWeexPositions(page), 'positions')
  return rows && rows.map(readClosedPosition)
}

/** The newest orders, filled or not. */
export async function fetchOrderHistory(count: number): Promise<Order[] | null> {
  const page = { page_no: 1, page_size: count }
  const rows = await namedRows(await exchangeApi.getWeexHistoryOrders(page), 'data_list')
  return rows && rows.map(readOrder)
}

/** The trades that filled an order, in order. */
export async function fetchFills(order: Order): Promise<Fill[] | null> {
  const contract = Number(order.contract.id)
  const query = contract > 0 ? { contract_ids: [contract], limit: 100 } : { page_no: 1, page_size: 100 }
  const rows = rowsOf(unwrapData(await exchangeApi.getWeexHistoryFills(query)), 'data_list')
  const fills = rows?.map(readFill).filter(({ orderId }) => orderId === order.id)
  return fills?.sort((a, b) => (a.time ?? 0) - (b.time ?? 0)) ?? null
}

/** If names of contracts are missing, the snapshot brings them. If that fails, their numbers show. */
async function namedRows(answer: unknown, name: string): Promise<unknown[] | null> {
  const reply = unwrapData(answer)
  learnContractNames(reply)
  const rows = rowsOf(reply, name)
  if (rows?.some(lacksName)) {
    await fetchWeexSnapshot().catch((error: unknown) => console.warn('[weex] no contract names', error))
  }
  return rows
}
