import { worldState, type World } from './world.ts'

type Listener = (userId: string, notice: unknown) => void

const listeners = worldState(() => new Set<Listener>())

/** Hears every notice of a world; returns what ends it. */
export function onNotice(world: World, listener: Listener): () => void {
  const all = listeners(world)
  all.add(listener)
  return () => all.delete(listener)
}

/** Sends something to a user over the channel `notify`, wherever he is connected. */
export function notify(world: World, userId: string, notice: unknown) {
  for (const listener of listeners(world)) listener(userId, notice)
}
