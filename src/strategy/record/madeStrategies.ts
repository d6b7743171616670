import { ref } from 'vue'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { belongsToUser, storeForUser } from '@/session/userState'
import type { RunStatus } from './runStatus'

/**
 * The user's strategy that was made from a recommendation of the AI. If that came from the library, it is the
 * library's strategy itself.
 */
export interface MadeStrategy {
  id: string
  status: RunStatus
}

/** By the recommendation's key. Any answer may show the same recommendation again. */
type MadeStrategies = Record<string, MadeStrategy>

const KEY = 'ai-made-strategies'

/** Goes up with every change, so that cards follow it. */
const changes = ref(0)
belongsToUser(() => changes.value++, KEY)

function readAll(): MadeStrategies {
  void changes.value
  const kept = storage.get(KEY)
  return isPlainObject(kept) ? (kept as MadeStrategies) : {}
}

function keep(made: MadeStrategies): void {
  storeForUser(KEY, made)
  changes.value++
}

/** As far as the app knows. */
export const madeOf = (key: string): MadeStrategy | undefined => readAll()[key]

export const noteMade = (key: string, made: MadeStrategy) => keep({ ...readAll(), [key]: made })

/** If its strategy has been deleted, a recommendation can be started again. */
export function noteRunStatus(id: string, status: RunStatus | 'deleted'): void {
  const before = readAll()
  const now = Object.entries(before).flatMap(([key, made]) => {
    if (made.id !== id) return [[key, made]]
    return status === 'deleted' ? [] : [[key, { id, status }]]
  })
  if (JSON.stringify(Object.values(before)) !== JSON.stringify(now.map(([, made]) => made)))
    keep(Object.fromEntries(now) as MadeStrategies)
}
