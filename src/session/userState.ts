import { readonly, ref } from 'vue'
import { storage } from '@/platform/storage'

/**
 * Everything that belongs to the signed-in user and must not reach the next one. It is emptied at log-out, and when
 * somebody else signs in after a login has run out.
 */
const states = new Set<() => void>()
const emptied = ref(0)
/** Goes up each time. A screen that stays open for the next user is then made again from scratch. */
export const userStateVersion = readonly(emptied)
const STORED_KEYS = 'user-keys'

/** For anything held in memory. Call it once, in the module that holds it. */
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
 * For a stored value; read and remove it through `storage` like any other. Its key is noted too, because the screen
 * that wrote it may not be loaded when the user leaves.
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
      // The others are emptied anyway.
      console.error('[user] state was not emptied', error)
    }
  }
}

function storedKeys(): string[] {
  const keys = storage.get(STORED_KEYS)
  return Array.isArray(keys) ? keys.map(String) : []
}
