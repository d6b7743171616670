import { nextTick, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { requestedMineStatus, takeMineRequest, type MineStatusFilter } from '@/strategy/tabRequests'

export interface MineQuery {
  status: MineStatusFilter
  keyword: string
}

/** All of the user's strategies. */
export const everyMine = (): MineQuery => ({ status: 'all', keyword: '' })

/** What another screen leads to isn't hidden by what the user looked for before: `query` becomes that of `every`. */
export function followMineRequests<Query extends MineQuery>(
  query: Query,
  every: () => Query,
  { reload, toTop }: { reload: () => unknown; toTop: (behavior: ScrollBehavior) => unknown },
): void {
  function showEvery(status: MineStatusFilter = 'all') {
    const wanted = { ...every(), status }
    // Another question is asked by itself.
    if (JSON.stringify(query) === JSON.stringify(wanted)) reload()
    else Object.assign(query, wanted)
  }

  watch(
    requestedMineStatus,
    (wanted) => {
      if (!wanted) return
      requestedMineStatus.value = null
      showEvery(wanted.status)
      void nextTick(() => toTop('instant'))
    },
    { immediate: true },
  )

  // What was just started or made stands first.
  usePage().onShow(() => takeMineRequest() && showEvery())
}
