import { watch } from 'vue'
import { sharedAnswer } from '@/session/sharedAnswer'
import { useWeexConnection } from '@/account/weexConnection'
import { exchangeApi } from '@/api/exchange'
import { fieldsOf } from '@/api/fields'
import { hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { learnContractNames } from './contracts'
import { readOrder, type Order } from './orders'
import { readOpenPosition, type OpenPosition } from './positions'

/** What is open on the user's account at WEEX. */
export interface WeexSnapshot {
  positions: readonly OpenPosition[]
  orders: readonly Order[]
}

const snapshot = sharedAnswer(requestSnapshot, { fresh: 3000 })
// Another account may be bound now.
watch(() => useWeexConnection().changes, snapshot.forget, { flush: 'sync' })

/** The last one known, for a screen that opens. */
export const lastWeexSnapshot = () => snapshot.answer.value

/** With `force` no call counts that is under way already: it may be older than what has just changed. */
export function fetchWeexSnapshot({ force = false } = {}): Promise<WeexSnapshot> {
  if (force) snapshot.expire()
  return snapshot.get()
}

async function requestSnapshot(): Promise<WeexSnapshot> {
  const reply = unwrapData(await exchangeApi.getWeexSnapshot())
  const positions = rowsOf(reply, 'positions')
  const orders = rowsOf(reply, 'orders')
  if (!positions || !orders) throw new Error('the reply has no snapshot')
  learnContractNames(reply)
  return { positions: positions.map(readOpenPosition), orders: orders.map(readOrder) }
}

/** WEEX leaves out a list without rows. Null for a reply that says nothing at all. */
export function rowsOf(reply: unknown, name: string): unknown[] | null {
  const rows = fieldsOf(reply).value(name)
  if (Array.isArray(rows)) return rows
  return isPlainObject(reply) && Object.values(reply).some(hasValue) ? [] : null
}
