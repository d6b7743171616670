import { readonly, ref } from 'vue'
import { storage } from '@/platform/storage'

/**
 * What belongs to the signed-in user and must not meet the next one. All of it is emptied at log-out,
 * and when another user signs in where a login had run out.
 */
const states = new Set<() => void>()
const emptied = ref(0)
/** Rises each time. A screen that stays open for the next user is made anew when it does. */
export const userStateVersion = readonly(emptied)
const STORED_KEYS = 'user-keys'

/** For what is held in memory: called once, by the module or store that holds it. */
export function belongsToUser(empty: () => void): void {
  states.add(empty)
}

/** For the `kept` answers of `useLoaded`. */
export function keptForUser<Answer>(): Map<unknown, Answer> {
  const answers = new Map<unknown, Answer>()
  belongsToUser(() => answers.clear())
  return answers
}

/**
 * For a stored value; it is read and removed through `storage` like any other. Its key is noted beside it,
 * because the screen that wrote it may not have been loaded again when the user leaves.
 */
export function storeForUser(key: string, value: unknown): void {
  storage.set(STORED_KEYS, [...new Set([...storedKeys(), key])])
  storage.set(key, value)
}

export function emptyUserState(): void {
  storage.remove(...storedKeys(), STORED_KEYS)
  emptied.value++
  for (const empty of states) {
    try {
      empty()
    } catch (error) {
      // The others are emptied all the same.
      console.error('[user] state was not emptied', error)
    }
  }
}

function storedKeys(): string[] {
  const keys = storage.get(STORED_KEYS)
  return Array.isArray(keys) ? keys.map(String) : []
}
