import { worldState, type World } from './world.ts'

type Listener = (userId: string, notice: unknown) => void

const listeners = worldState(() => new Set<Listener>())

/** Calls the listener for every notice in a world, until the returned function is called. */
export function onNotice(world: World, listener: Listener): () => void {
  const all = listeners(world)
  all.add(listener)
  return () => all.delete(listener)
}

/** Sends something to a user over the channel `notify`, on all of the user's connections. */
export function notify(world: World, userId: string, notice: unknown) {
  for (const listener of listeners(world)) listener(userId, notice)
}
