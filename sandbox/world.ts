/**
 * Everything that the sandbox remembers belongs to a world. A browser picks its world with the cookie
 * `sandbox-world`, so that several people or tests can work side by side without seeing each other.
 */
export class World {
  readonly name: string
  /** Closed at a reset, and when the world's sockets are to be cut. */
  readonly sockets = new Set<{ close: () => void }>()
  private states = new Map<object, unknown>()

  constructor(name: string) {
    this.name = name
  }

  state<T>(make: (world: World) => T): T {
    if (!this.states.has(make)) this.states.set(make, make(this))
    return this.states.get(make) as T
  }

  cutSockets() {
    for (const socket of this.sockets) socket.close()
  }

  reset() {
    this.states.clear()
    this.cutSockets()
  }
}

/** Declares a piece of state. Each world makes it on first use, and again after a reset. */
export function worldState<T>(make: (world: World) => T): (world: World) => T {
  return (world) => world.state(make)
}

const worlds = new Map<string, World>()

export function getWorld(name: string): World {
  const found = worlds.get(name)
  if (found) return found
  const made = new World(name)
  worlds.set(name, made)
  return made
}

export function worldOfCookie(cookie = ''): World {
  const name = /(?:^|;\s*)sandbox-world=([\w.-]{1,64})(?:;|$)/.exec(cookie)?.[1]
  return getWorld(name ?? 'main')
}
