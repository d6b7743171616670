import { nextTick, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { requestedMineStatus, takeMineRequest, type MineStatusFilter } from '@/strategy/tabRequests'

export interface MineQuery {
  status: MineStatusFilter
  keyword: string
}

/** All of the user's strategies. */
export const everyMine = (): MineQuery => ({ status: 'all', keyword: '' })

/** For links from other screens. An earlier search must not hide what they lead to, so `query` is reset to `every`. */
export function followMineRequests<Query extends MineQuery>(
  query: Query,
  every: () => Query,
  { reload, toTop }: { reload: () => unknown; toTop: (behavior: ScrollBehavior) => unknown },
): void {
  function showEvery(status: MineStatusFilter = 'all') {
    const wanted = { ...every(), status }
    // A changed question reloads by itself.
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

  // A strategy that was just started or created is at the top.
  usePage().onShow(() => takeMineRequest() && showEvery())
}
