import { keptForUser } from '@/session/userState'
import { exchangeApi } from '@/api/exchange'
import { unwrapData } from '@/api/reply'
import { lacksName, learnContractNames } from './contracts'
import { readFill, readOrder, type Fill, type Order } from './orders'
import { readClosedPosition, type ClosedPosition } from './positions'
import { fetchWeexSnapshot, rowsOf } from './snapshot'

/** What was on the user's account at WEEX. Null when the service doesn't say. */

/** So many positions come at once, the newest ones. */
export const MOST_POSITIONS = 200

/** The last answers, for screens that open again. */
export const keptPositions = keptForUser<ClosedPosition[]>()
export const keptOrders = keptForUser<Order[]>()

/** Those that were opened before the given time, whenever they were closed. */
export async function fetchPositionHistory(before: number): Promise<ClosedPosition[] | null> {
  const page = { page_no: 0, page_size: MOST_POSITIONS, end_created_time: before }
  const rows = await namedRows(await exchangeApi.getWeexPositions(page), 'positions')
  return rows && rows.map(readClosedPosition)
}

/** The newest orders, whatever has become of them. */
export async function fetchOrderHistory(count: number): Promise<Order[] | null> {
  const page = { page_no: 1, page_size: count }
  const rows = await namedRows(await exchangeApi.getWeexHistoryOrders(page), 'data_list')
  return rows && rows.map(readOrder)
}

/** The trades that filled an order, the first one first. */
export async function fetchFills(order: Order): Promise<Fill[] | null> {
  const contract = Number(order.contract.id)
  const query = contract > 0 ? { contract_ids: [contract], limit: 100 } : { page_no: 1, page_size: 100 }
  const rows = rowsOf(unwrapData(await exchangeApi.getWeexHistoryFills(query)), 'data_list')
  const fills = rows?.map(readFill).filter(({ orderId }) => orderId === order.id)
  return fills?.sort((a, b) => (a.time ?? 0) - (b.time ?? 0)) ?? null
}

/** Where names of contracts are missing, the snapshot brings them. Without it, the numbers stand for them. */
async function namedRows(answer: unknown, name: string): Promise<unknown[] | null> {
  const reply = unwrapData(answer)
  learnContractNames(reply)
  const rows = rowsOf(reply, name)
  if (rows?.some(lacksName)) {
    await fetchWeexSnapshot().catch((error: unknown) => console.warn('[weex] no contract names', error))
  }
  return rows
}
