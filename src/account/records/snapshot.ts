import { watch } from 'vue'
import { sharedAnswer } from '@/session/sharedAnswer'
import { strategyDeeds } from '@/session/strategyDeeds'
import { useWeexConnection } from '@/account/weexConnection'
import { exchangeApi } from '@/api/exchange'
import { fieldsOf } from '@/api/fields'
import { hasValue, isPlainObject, unwrapData } from '@/api/reply'
import { learnContractNames } from './contracts'
import { readOrder, type Order } from './orders'
import { readOpenPosition, type OpenPosition } from './positions'

/** Open positions and orders on the user's account at WEEX. */
export interface WeexSnapshot {
  positions: readonly OpenPosition[]
  orders: readonly Order[]
}

const snapshot = sharedAnswer(requestSnapshot, { fresh: 3000, outdatedBy: strategyDeeds })
// By now, another account may be bound.
watch(() => useWeexConnection().changes, snapshot.forget, { flush: 'sync' })

/** The last known snapshot, for a screen that is opening. */
export const lastWeexSnapshot = () => snapshot.answer.value

/**
 * With `force`, a call that is already on its way doesn't count: its answer may be older than what has just changed.
 */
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

/** WEEX leaves out empty lists. Null if the reply says nothing at all. */
export function rowsOf(reply: unknown, name: string): unknown[] | null {
  const rows = fieldsOf(reply).value(name)
  if (Array.isArray(rows)) return rows
  return isPlainObject(reply) && Object.values(reply).some(hasValue) ? [] : null
}
