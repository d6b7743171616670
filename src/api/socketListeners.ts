import type { SocketEvent } from './socketMessages'

export type SocketListener = (event: SocketEvent) => void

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

  /** If one listener throws, the others still hear of the event. */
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
