import { keptForUser } from '@/session/userState'
import { exchangeApi } from '@/api/exchange'
import { unwrapData } from '@/api/reply'
import { lacksName, learnContractNames } from './contracts'
import { readFill, readOrder, type Fill, type Order } from './orders'
import { readClosedPosition, type ClosedPosition } from './positions'
import { fetchWeexSnapshot, rowsOf } from './snapshot'
import type { PagedReply } from '@/ui/usePagedList'

/** Past positions and orders on the user's account at WEEX. Null if the service doesn't say. */

/** The first pages of the last answers, for screens that open again. */
export const keptPositions = keptForUser<PagedReply<ClosedPosition>>()
export const keptOrders = keptForUser<PagedReply<Order>>()

/**
 * A page of the positions of which some part was last closed between two times, the newest first. The service finds
 * them by the time at which they were opened, so a page can have fewer, or none.
 */
export async function fetchPositionHistory(
  { start, end }: { start: number; end: number },
  page: number,
  size: number,
): Promise<PagedReply<ClosedPosition>> {
  const asked = { page_no: page - 1, page_size: size, end_created_time: end }
  const rows = await namedRows(await exchangeApi.getWeexPositions(asked), 'positions')
  const positions = rows?.map(readClosedPosition)
  return {
    rows: positions?.filter(({ closedAt }) => closedAt !== null && closedAt >= start && closedAt < end),
    received: rows?.length,
    hasMore: positions && isPast(positions, start) ? false : undefined,
  }
}

/**
 * Whether all further positions were closed before this time. The service doesn't say what it sorts by. If that may be
 * the opening, an older position can still have been closed later.
 */
function isPast(positions: readonly ClosedPosition[], start: number): boolean {
  const closed = positions.flatMap(({ closedAt }) => closedAt ?? [])
  const opened = positions.flatMap(({ openedAt }) => openedAt ?? [])
  const [latest = 0, earliest = latest] = [closed[0], closed.at(-1)]
  return earliest < start && earliest < latest && !isRising(closed) && isRising(opened)
}

const isRising = (times: readonly number[]) => times.some((time, at) => time > (times[at - 1] ?? Infinity))

/** A page of the orders, filled or not, the newest first. */
export async function fetchOrderHistory(page: number, size: number): Promise<PagedReply<Order>> {
  const asked = { page_no: page, page_size: size }
  const rows = await namedRows(await exchangeApi.getWeexHistoryOrders(asked), 'data_list')
  return { rows: rows?.map(readOrder) }
}

/** The service sends this many fills at once, the newest first, and an order may be older than those. */
const MOST_FILLS = 100
const MOST_PAGES = 10

/** The trades that filled an order, in order. */
export async function fetchFills(order: Order): Promise<Fill[] | null> {
  const contract = Number(order.contract.id)
  const known = new Map<string, Fill>()
  for (let page = 1; page <= MOST_PAGES; page++) {
    const query =
      contract > 0
        ? { contract_ids: [contract], limit: MOST_FILLS, ...(page > 1 && { page_no: page }) }
        : { page_no: page, page_size: MOST_FILLS }
    const rows = rowsOf(unwrapData(await exchangeApi.getWeexHistoryFills(query)), 'data_list')
    if (!rows) return null
    const before = known.size
    for (const row of rows) known.set(JSON.stringify(row), readFill(row))
    const isFarEnough = [...known.values()].some(({ time }) => time && time < (order.createdAt ?? 0))
    if (rows.length < MOST_FILLS || isFarEnough || known.size === before) break
  }
  return [...known.values()]
    .filter(({ orderId }) => orderId === order.id)
    .sort((a, b) => (a.time ?? 0) - (b.time ?? 0))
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
