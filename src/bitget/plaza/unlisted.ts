import { shallowReactive } from 'vue'
import { isMissing } from '@/api/failure'
import { errorDetails } from '../errors'

/** Strategies that have left the plaza, as far as the app has noticed. Their cards go. */
const unlisted = shallowReactive(new Set<string>())
export const isUnlisted = (id: string) => unlisted.has(id)

/** The plaza shows it, now or again. */
export const noteListed = (id: string) => void unlisted.delete(id)

/** Whether a call about a strategy has failed because that has left the plaza. */
export function noteUnlisted(id: string, error: unknown): boolean {
  const hasLeft = isMissing(error) || errorDetails(error).reason === 'STRATEGY_NOT_LISTED'
  if (hasLeft) unlisted.add(id)
  return hasLeft
}
