import { findFilterNews } from '@/strategy/entryFilters/seenFilters'
import { seenSettings } from '@/strategy/record/seenSettings'
import { differingLabels } from '@/strategy/settings/differingFigures'

/**
 * Names what has changed in one of the user's own strategies since he last confirmed or saved its settings, or since he
 * saw its card, if there is one. Rejects if nobody knows.
 */
export async function findStrategyNews(id: string, now: object, card: object = {}): Promise<string[]> {
  const known = [card, seenSettings(id) ?? {}]
  const settings = known.flatMap((before) => differingLabels(now, before))
  return [...new Set([...settings, ...(await findFilterNews(id))])]
}
