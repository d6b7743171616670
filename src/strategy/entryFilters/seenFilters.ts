import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { filtersOf, noteFirstSeen, noteSeen, seenSettings } from '@/strategy/record/seenSettings'
import { fetchIndicators } from './catalogue'
import { activeGroups, isSameSet, readFilterSet, type FilterSet } from './filterGroups'
import { filterFormula } from './filterTexts'

/** What decides about a signal. */
const inForce = ({ groups, relation }: FilterSet): FilterSet => ({ groups: activeGroups(groups), relation })

const asRecord = (set: FilterSet) => ({ filters_config: inForce(set) })

/** As the user knows them: see `seenSettings`. */
const knownFilters = (id: string) =>
  (seenSettings(filtersOf(id)) as ReturnType<typeof asRecord> | undefined)?.filters_config

/** The app shows them. What the user knows already stays as he knows it. */
export const noteFirstFilters = (id: string, set: FilterSet) =>
  noteFirstSeen([{ id: filtersOf(id), row: asRecord(set) }])

/** The user has started the strategy with these filters. */
export const noteAgreedFilters = (id: string, set: FilterSet) => noteSeen(filtersOf(id), asRecord(set))

/** He has changed them himself. If another phone had changed them too, he still has to agree to that. */
export function noteOwnFilters(id: string, before: FilterSet, now: FilterSet): void {
  const known = knownFilters(id)
  if (!known || isSameSet(inForce(before), known)) noteAgreedFilters(id, now)
}

/** Rejects if the service doesn't say. `known` rows keep their keys. */
export async function fetchFilterSet(
  id: string,
  known: FilterSet = { groups: [], relation: 'AND' },
): Promise<FilterSet> {
  const found = readFilterSet(await strategyApi.getFilterGroups(id), known)
  if (!found) throw new Error('no filters')
  return found
}

const FILTERS = 'strategy.detail.tab.filters'

/** Names the filters if they have changed since the user agreed to them, like `differingLabels` for the settings. */
export async function findFilterNews(id: string): Promise<string[]> {
  const before = knownFilters(id)
  if (before) return isSameSet(inForce(await fetchFilterSet(id)), before) ? [] : [FILTERS]
  // Nothing needs to wait for this: the next start has something to compare.
  void fetchFilterSet(id).then(
    (set) => noteFirstFilters(id, set),
    () => {},
  )
  return []
}

/** What a signal must pass, for the user to read before a start; "" if there is nothing to say. */
export async function filtersText(id: string, set: FilterSet, news: readonly string[]): Promise<string> {
  if (!activeGroups(set.groups).length) return news.includes(FILTERS) ? $tr('strategy_start_no_filters') : ''
  const names = await fetchIndicators(id).catch(() => null)
  return $tr('strategy_start_filters', { filters: filterFormula(set, names ?? null, true) })
}
