import { storage } from '@/platform/storage'
import { storeForUser } from '@/session/userState'

const KEY = 'unseen-changes'
const kept = () => (storage.get(KEY) ?? {}) as Record<string, string[]>

/**
 * The names of settings that were changed elsewhere during an edit that has paused the strategy. The user has been told,
 * but sees the new values only before the next start.
 */
export const unseenChanges = (id: string): string[] => kept()[id] ?? []

export function keepUnseen(id: string, labels: string[]): void {
  const { [id]: before, ...others } = kept()
  if (before || labels.length) storeForUser(KEY, labels.length ? { ...others, [id]: labels } : others)
}
