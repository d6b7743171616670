import { watch } from 'vue'
import { usePage } from '@/platform/pages'

interface StatusQuery {
  /** "all", or the only one to show. */
  status?: string
}

/**
 * For a list of strategies with a chosen status. Those that were just paused or started stay in it until the user
 * comes back or asks for others. `loadAll` gives the first strategies of any status, with what they have earned by now.
 */
export function useSettledRows<Row extends { id: string }, Query extends StatusQuery>(
  query: () => Query,
  loadAll: (query: Query) => Promise<readonly Row[] | null | undefined>,
) {
  const ids = new Set<string>()
  watch([usePage().visible, () => JSON.stringify(query())], () => ids.clear(), { flush: 'sync' })

  return {
    add(id: string) {
      if ((query().status ?? 'all') !== 'all') ids.add(id)
    },
    /** Adds those that are on screen but no longer in the service's answer. */
    async join(answer: Row[], shown: readonly Row[]): Promise<Row[]> {
      const left = shown.filter((row) => ids.has(row.id) && !answer.some(({ id }) => id === row.id))
      if (left.length === 0) return answer
      const all = await loadAll({ ...query(), status: 'all' }).catch(() => null)
      return [...answer, ...left.map((row) => all?.find(({ id }) => id === row.id) ?? row)]
    },
  }
}
