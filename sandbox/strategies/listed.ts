import type { Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { HOUR } from '../market/series.ts'
import { riskLevelOf } from '../surveys.ts'
import { worldState, type World } from '../world.ts'
import { boldnessOf, findLibraryStrategy, type LibraryStrategy } from './library.ts'
import { findOwn, removeOwn } from './own.ts'

/** Ids of the strategies that a plaza has taken down, at either exchange. */
const delisted = worldState(() => new Set<string>())

export const isListed = (world: World, id: string) => !delisted(world).has(id)

export const listed = (call: Call, strategies: readonly LibraryStrategy[]) =>
  strategies.filter(({ id }) => isListed(call.world, id))

/** Splits them into those that are no bolder than the user, and the others. Before the assessment, all of them suit. */
export function suitedFirst(
  { world, visitor }: Call,
  strategies: readonly LibraryStrategy[],
): [LibraryStrategy[], LibraryStrategy[]] {
  const level = (visitor && riskLevelOf(world, visitor.id)) ?? 'high'
  const isSuited = ({ edition }: LibraryStrategy) => boldnessOf(edition.risk) <= boldnessOf(level)
  return [strategies.filter(isSuited), strategies.filter((it) => !isSuited(it))]
}

/**
 * Splits them into those that are new to a user and those that he has copied, which are recommended last. What he has
 * just copied stays where it was until the hour is over.
 */
export function newOnesFirst(
  strategies: readonly LibraryStrategy[],
  copies: readonly { templateId: string | null; createdAt: number }[],
): [LibraryStrategy[], LibraryStrategy[]] {
  const thisHour = Math.floor(nowSeconds() / HOUR) * HOUR
  const known = copies.filter((copy) => copy.createdAt < thisHour).map((copy) => copy.templateId)
  const isKnown = ({ id }: LibraryStrategy) => known.includes(id)
  return [strategies.filter((it) => !isKnown(it)), strategies.filter(isKnown)]
}

/** The strategy of the library that a call names, unless it has been taken down. */
export const namedLibraryStrategy = (call: Call, id = call.params.id) =>
  isListed(call.world, id) ? findLibraryStrategy(id) : undefined

/** As its owner would from another phone, or as the plaza itself would. */
export function removeStrategy(world: World, id: string): void {
  const own = findOwn(world, id)
  if (own) removeOwn(world, own)
  else delisted(world).add(id)
}
