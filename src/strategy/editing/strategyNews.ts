import { findFilterNews } from '@/strategy/entryFilters/seenFilters'
import { noteSeen, seenSettings } from '@/strategy/record/seenSettings'
import { differingLabels } from '@/strategy/settings/differingFigures'

const AGREED = '(agreed)'

/** The user has started or saved a strategy with these settings, which are all that it has. */
export const noteAgreed = (id: string, record: object) => noteSeen(id, { ...record, [AGREED]: true })

/** Otherwise, they may come from the row of a list, which leaves things out. */
const hasAgreed = (id: string): boolean => AGREED in (seenSettings(id) ?? {})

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
