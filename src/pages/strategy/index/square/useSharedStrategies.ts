/*
 * Asks once for up to 20 shared strategies that match the keyword and offers them as a paged list.
 * Rows that aren't plain objects, or have no id to serve as key, are left out.
 */
import type { Ref } from 'vue'
import { findList, isPlainObject } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { steadyList } from '@/strategy/list/steadyList'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { dropDeleted } from '@/strategy/record/strategyChanges'
import { usePagedList } from '@/ui/usePagedList'

/** The service has no further pages of these. */
const MOST = 20

/** Strategies that users share. They load while this list is in sight. */
export function useSharedStrategies(keyword: Readonly<Ref<string>>, when: () => boolean) {
  const list = usePagedList<StrategyCard>({
    size: MOST,
    key: ({ id }) => id,
    when,
    whenShown: 'quietly',
    // Trimmed just as in the request, so spaces around the keyword don't count as another search.
    about: () => keyword.value.trim(),
    async load() {
      const reply = await strategyApi.getMarketplace({ keyword: keyword.value.trim(), limit: MOST })
      const rows = findList(reply)
        ?.filter(isPlainObject)
        .map((row) => normalizeStrategyCard(row, 'official'))
        .filter(({ id }) => id)
      // The total is the number of rows kept, so no further page is expected. Both are undefined
      // if the reply has no list.
      return { rows, total: rows?.length }
    },
  })
  dropDeleted(list)
  return steadyList(list)
}
