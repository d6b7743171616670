import { effectScope } from 'vue'
import { storage } from '@/platform/storage'
import { storeForUser } from '@/session/userState'
import { findStatus } from '@/strategy/record/changeForSure'
import { followStrategyChanges } from '@/strategy/record/strategyChanges'

/**
 * Strategies that were to be paused only for an edit, by their ids. Whatever goes wrong afterwards, the next save offers
 * to resume them.
 */
const KEY = 'paused-for-edit'

function noted(): string[] {
  const kept = storage.get(KEY)
  return Array.isArray(kept) ? kept : []
}

export const isPauseNoted = (id: string) => noted().includes(id)
export const notePause = (id: string) => storeForUser(KEY, [...noted().filter((other) => other !== id), id])
export function forgetPause(id: string): void {
  if (isPauseNoted(id))
    storeForUser(
      KEY,
      noted().filter((other) => other !== id),
    )
}

// From here on, the user himself has decided.
effectScope(true).run(() => followStrategyChanges(({ id, status }) => status && forgetPause(id)))

/** Whether an earlier edit has paused the strategy, and it still is. Rejects if the service doesn't say. */
export async function isPausedForEdit(id: string): Promise<boolean> {
  if (!isPauseNoted(id)) return false
  const isPaused = (await findStatus(id, 'paused')) !== null
  if (!isPaused) forgetPause(id)
  return isPaused
}
