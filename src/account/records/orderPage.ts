import { storeForUser } from '@/session/userState'
import { open } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { recallContractNames, storeContractNames } from './contracts'
import { fetchOrderHistory } from './history'
import { readOrder, type Order } from './orders'

const STORED_ORDER = 'history_order_detail'
/** The service returns this many orders at once. */
const MOST_ORDERS = 200

/** Opens the page of an order. The page has the order already, even after a restart. */
export function openOrderPage(order: Order): void {
  storeForUser(STORED_ORDER, order.row)
  storeContractNames()
  void open('/pages/mine/order-detail', { id: order.id })
}

function findStoredOrder(id: string): Order | null {
  recallContractNames()
  const order = readOrder(storage.get(STORED_ORDER))
  return order.id === id ? order : null
}

/** The order as it was when its page opened, or with `force`, as it is now; "missing" if there is none. */
export async function findOrder(id: string, { force = false } = {}): Promise<Order | 'missing' | null> {
  if (!id) return 'missing'
  const stored = findStoredOrder(id)
  if (stored && !force) return stored
  const { rows } = await fetchOrderHistory(1, MOST_ORDERS)
  return rows ? (rows.find((order) => order.id === id) ?? stored ?? 'missing') : null
}
