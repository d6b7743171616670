import { readonly, ref } from 'vue'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'

/**
 * Everything that belongs to the signed-in user and must not reach the next one. It is emptied at log-out, and when
 * somebody else signs in after a login has run out. Until somebody does, it is put away, and nobody sees it.
 */
const states = new Set<() => void>()
/** States that are copies of stored values, by their key. */
const copies = new Map<string, () => void>()
const emptied = ref(0)
/** Goes up each time. A screen that stays open for the next user is then made again from scratch. */
export const userStateVersion = readonly(emptied)
/** Two windows that note keys at the same time must not undo each other's notes, so each key has a note of its own. */
const noteOf = (key: string) => `user-keys/${key}`
const PUT_AWAY = 'user-put-away'

/**
 * For anything held in memory. Call it once, in the module that holds it. If that is a copy of a stored value, name its
 * key: `empty` then reads the value again, which by now is gone, or somebody else's.
 */
export function belongsToUser(empty: () => void, copyOf?: string): void {
  states.add(empty)
  if (copyOf) copies.set(copyOf, empty)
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
  storage.set(noteOf(key), true)
  storage.set(key, value)
}

export function emptyUserState(): void {
  removeStoredState()
  emptied.value++
  runAll(states)
}

export const removeStoredState = () => removeStored(...storedKeys(), PUT_AWAY)

/** Hides what belongs to a user whose login has run out. What is stored waits until he is back. */
export function putUserStateAway(): void {
  // Another window may have done so already. What is stored now belongs to whoever holds the phone.
  if (storage.get(PUT_AWAY) === undefined) {
    const keys = storedKeys()
    const things = Object.fromEntries(keys.map((key) => [key, storage.get(key)]))
    // This comes first: there may be no room for both.
    removeStored(...keys)
    storage.set(PUT_AWAY, things)
  }
  emptied.value++
  runAll(states)
}

/**
 * Somebody has signed in: brings back what was put away if it is his, or else forgets it. What he has typed since then
 * is newer, and stays.
 */
export function bringUserStateBack(isHis: (things: Record<string, unknown>) => boolean): void {
  const things = storage.get(PUT_AWAY)
  storage.remove(PUT_AWAY)
  if (!isPlainObject(things) || !isHis(things)) return
  for (const [key, value] of Object.entries(things)) {
    if (storage.get(key) === undefined) storeForUser(key, value)
  }
  runAll(copies.values())
}

function runAll(runs: Iterable<() => void>): void {
  for (const run of runs) {
    try {
      run()
    } catch (error) {
      // The others are emptied anyway.
      console.error('[user] state was not emptied', error)
    }
  }
}

const removeStored = (...keys: string[]) => storage.remove(...keys, ...keys.map(noteOf))

function storedKeys(): string[] {
  const noted = storage.keys().filter((key) => key.startsWith(noteOf('')))
  return [...copies.keys(), ...noted.map((note) => note.slice(noteOf('').length))]
}
