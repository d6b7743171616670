/** Marks our own keys among whatever else is in the browser's storage. */
const PREFIX = 'torvane:'

/** What the browser refuses to store. It lasts until the app closes. */
const unstored = new Map<string, { json: string; fault: StorageFault }>()
/** Why: there is no room left, or the user's settings forbid it. */
export type StorageFault = 'full' | 'blocked'

let isReadOnly = false

/** Nothing that the run writes is kept, because another window has already written what should stay. */
export function withoutWriting(run: () => void): void {
  isReadOnly = true
  try {
    run()
  } finally {
    isReadOnly = false
  }
}

/**
 * The phone's key-value storage. It is synchronous, and a value comes back in the type it was given. A missing or
 * broken value reads as missing.
 */
export const storage = {
  get(key: string): unknown {
    try {
      const raw = unstored.get(key)?.json ?? localStorage.getItem(PREFIX + key)
      return raw === null ? undefined : JSON.parse(raw)
    } catch {
      return undefined
    }
  },

  /** The value if it is a text, otherwise "". */
  text(key: string): string {
    const value = storage.get(key)
    return typeof value === 'string' ? value : ''
  },

  set(key: string, value: unknown): void {
    unstored.delete(key)
    if (isReadOnly) return
    try {
      if (value === undefined) localStorage.removeItem(PREFIX + key)
      else localStorage.setItem(PREFIX + key, JSON.stringify(value))
    } catch (error) {
      if (value === undefined) return
      // What the browser still has is out of date, and must not come back.
      storage.remove(key)
      const isFull = error instanceof DOMException && error.name === 'QuotaExceededError'
      unstored.set(key, { json: JSON.stringify(value), fault: isFull ? 'full' : 'blocked' })
      console.warn(`[storage] ${key} was not kept`)
    }
  },

  /** Why a value will be gone once the app closes; undefined if it won't. */
  faultOf: (key: string): StorageFault | undefined => unstored.get(key)?.fault,

  remove(...keys: string[]): void {
    for (const key of keys) storage.set(key, undefined)
  },

  keys: (): string[] => [...storedKeys(), ...unstored.keys()],

  /** Every key, and how many bytes its value takes. */
  entries(): { key: string; size: number }[] {
    const encoder = new TextEncoder()
    return storage.keys().map((key) => ({
      key,
      size: encoder.encode(JSON.stringify(storage.get(key))).length,
    }))
  },
}

function storedKeys(): string[] {
  try {
    const keys = Object.keys(localStorage).filter((key) => key.startsWith(PREFIX))
    return keys.map((key) => key.slice(PREFIX.length))
  } catch {
    return []
  }
}

/** Runs when another window of the app has changed something. */
export function onStoredElsewhere(run: () => void): void {
  window.addEventListener('storage', ({ key }) => {
    if (key) unstored.delete(key.slice(PREFIX.length))
    run()
  })
}
