import { findFilterNews } from '@/strategy/entryFilters/seenFilters'
import { hasAgreed, seenSettings } from '@/strategy/record/seenSettings'
import { differingLabels } from '@/strategy/settings/differingFigures'

/**
 * Names what has changed in one of the user's own strategies since he last agreed to its settings. If he hasn't yet, his
 * card counts too. Rejects if nobody knows.
 */
export async function findStrategyNews(id: string, now: object, card: object = {}): Promise<string[]> {
  const known = [seenSettings(id) ?? {}, ...(hasAgreed(id) ? [] : [card])]
  const settings = known.flatMap((before) => differingLabels(now, before))
  return [...new Set([...settings, ...(await findFilterNews(id))])]
}

/**
 * For an editor: the record as the user knows it, if it has changed elsewhere since. A save then names first what else he
 * would agree to.
 */
export function recordAsKnown(id: string, row: object): object | undefined {
  const known = seenSettings(id)
  return known && differingLabels(row, known).length ? { ...row, ...known } : undefined
}
