import type { Call } from '../call.ts'
import { worldState, type World } from '../world.ts'
import { findLibraryStrategy, type LibraryStrategy } from './library.ts'
import { findOwn, removeOwn } from './own.ts'

/** Ids of the strategies that a plaza has taken down, at either exchange. */
const delisted = worldState(() => new Set<string>())

export const isListed = (world: World, id: string) => !delisted(world).has(id)

export const listed = (call: Call, strategies: readonly LibraryStrategy[]) =>
  strategies.filter(({ id }) => isListed(call.world, id))

/** The strategy of the library that a call names, unless it has been taken down. */
export const namedLibraryStrategy = (call: Call, id = call.params.id) =>
  isListed(call.world, id) ? findLibraryStrategy(id) : undefined

/** As its owner would from another phone, or as the plaza itself would. */
export function removeStrategy(world: World, id: string): void {
  const own = findOwn(world, id)
  if (own) removeOwn(world, own)
  else delisted(world).add(id)
}
