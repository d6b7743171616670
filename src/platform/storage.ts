/** Marks our own keys among whatever else is in the browser's storage. */
const PREFIX = 'torvane:'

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
 * broken value reads as missing; if the storage is full or forbidden, the write is lost but the app goes on.
 */
export const storage = {
  get(key: string): unknown {
    try {
      const raw = localStorage.getItem(PREFIX + key)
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
    if (isReadOnly) return
    try {
      if (value === undefined) localStorage.removeItem(PREFIX + key)
      else localStorage.setItem(PREFIX + key, JSON.stringify(value))
    } catch {
      console.warn(`[storage] ${key} was not kept`)
    }
  },

  remove(...keys: string[]): void {
    for (const key of keys) storage.set(key, undefined)
  },

  /** Every key, and how many bytes its value takes. */
  entries(): { key: string; size: number }[] {
    try {
      const encoder = new TextEncoder()
      return Object.keys(localStorage)
        .filter((key) => key.startsWith(PREFIX))
        .map((key) => ({
          key: key.slice(PREFIX.length),
          size: encoder.encode(localStorage.getItem(key) ?? '').length,
        }))
    } catch {
      return []
    }
  },
}

/** Runs when another window of the app has changed something. */
export function onStoredElsewhere(run: () => void): void {
  window.addEventListener('storage', run)
}
