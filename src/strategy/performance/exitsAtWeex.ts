import type { Order } from '@/account/records/orders'
import { fetchWeexSnapshot } from '@/account/records/snapshot'
import { $tr } from '@/locale'
import { normalizeMarketPair } from '@/market/pair'
import type { WaitingExit } from './waitingExits'

interface Named {
  id: string
  /** As the service has it: an edit may have changed it. */
  name: string
}

/** The orders that wait at WEEX to close what a strategy holds. */
export async function fetchExitsAtWeex(strategy: Named): Promise<WaitingExit[]> {
  const { orders } = await fetchWeexSnapshot()
  return orders.filter((order) => isOf(order, strategy)).flatMap(readExit)
}

/** Screens have names of the service in the user's language. */
const isOf = (order: Order, { id, name }: Named) =>
  order.strategyId ? order.strategyId === id : Boolean(name) && $tr(order.strategy) === $tr(name)

function readExit({
  type,
  direction,
  contract,
  positionSide,
  size,
  triggerPrice,
  price,
}: Order): WaitingExit[] {
  const kind = type.startsWith('STOP') ? 'stopLoss' : type.startsWith('TAKE_PROFIT') ? 'takeProfit' : null
  const at = triggerPrice || price
  if (!kind || !positionSide || !at || !direction.startsWith('CLOSE')) return []
  return [{ kind, pair: normalizeMarketPair(contract.pair), side: positionSide, size, price: at }]
}
