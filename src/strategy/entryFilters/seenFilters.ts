import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { storage } from '@/platform/storage'
import { storeForUser } from '@/session/userState'
import { fetchIndicators } from './catalogue'
import { activeGroups, isSameSet, readFilterSet, type FilterSet } from './filterGroups'
import { filterFormula } from './filterTexts'

const KEY = 'seen-filters'
const seen = () => (storage.get(KEY) ?? {}) as Record<string, FilterSet>

/** What decides about a signal. */
const inForce = ({ groups, relation }: FilterSet): FilterSet => ({ groups: activeGroups(groups), relation })

/** The user sees a strategy's filters. Another phone may change them before he starts it here. */
export function noteSeenFilters(id: string, set: FilterSet): void {
  storeForUser(KEY, { ...seen(), [id]: inForce(set) })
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

/** Names the filters if they have changed since the user saw them, like `differingLabels` for the settings. */
export async function findFilterNews(id: string): Promise<string[]> {
  const before = seen()[id]
  return !before || isSameSet(inForce(await fetchFilterSet(id)), before) ? [] : [FILTERS]
}

/** What a signal must pass, for the user to read before a start; "" if there is nothing to say. */
export async function showFilters(id: string, news: readonly string[]): Promise<string> {
  const set = await fetchFilterSet(id)
  noteSeenFilters(id, set)
  if (!activeGroups(set.groups).length) return news.includes(FILTERS) ? $tr('strategy_start_no_filters') : ''
  const names = await fetchIndicators(id).catch(() => null)
  return $tr('strategy_start_filters', { filters: filterFormula(set, names ?? null, true) })
}
