import { belongsToUser } from '@/session/userState'
import { isInstanceBusy } from './busyInstances'

/** Instances that their user has paused during an edit, at the end of which the service starts them again. */
const paused = new Set<string>()
belongsToUser(() => paused.clear())

export function notePause(id: string): void {
  if (isInstanceBusy(id, 'edit')) paused.add(id)
}

export const isPausedInEdit = (id: string): boolean => paused.has(id)

/** The next edit has nothing to do with it. True if there was one. */
export const forgetPause = (id: string): boolean => paused.delete(id)
