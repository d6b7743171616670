import type { SocketEvent } from './socketMessages'

export type SocketListener = (event: SocketEvent) => void

/** Who listens to what, by name. */
export class SocketListeners {
  readonly #sets = new Map<string, Set<SocketListener>>()

  /** Returns the function that stops listening. */
  add(name: string, listener: SocketListener): () => void {
    const key = name.trim()
    if (!key) return () => {}
    const set = this.#sets.get(key) ?? new Set()
    this.#sets.set(key, set.add(listener))
    return () => void set.delete(listener)
  }

  /** One listener that throws does not keep the others from hearing. */
  tell(name: string, event: SocketEvent): void {
    for (const listener of this.#sets.get(name) ?? []) {
      try {
        listener(event)
      } catch (error) {
        console.error('[websocket] listener error', error)
      }
    }
  }
}
