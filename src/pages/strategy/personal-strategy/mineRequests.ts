import { nextTick, watch } from 'vue'
import { isTabPath, pages, usePage } from '@/platform/pages'
import { requestedMineStatus, takeMineRequest, type MineStatusFilter } from '@/strategy/tabRequests'

export interface MineQuery {
  status: MineStatusFilter
  keyword: string
}

/** All of the user's strategies. */
export const everyMine = (): MineQuery => ({ status: 'all', keyword: '' })

interface MineScreen {
  reload: () => unknown
  toTop: (behavior: ScrollBehavior) => unknown
  /** Hears of changes to the strategies. */
  follow: (hear: () => void) => void
}

/**
 * For links from other screens. An earlier search must not hide what they lead to, so `query` is reset to `every`. A
 * status that a link has chosen goes when the user leaves the tab, or when a strategy may no longer have it.
 */
export function followMineRequests<Query extends MineQuery>(
  query: Query,
  every: () => Query,
  { reload, toTop, follow }: MineScreen,
): void {
  const page = usePage()
  let linked: MineStatusFilter = 'all'
  let isOver = false

  function showEvery(status: MineStatusFilter = 'all') {
    const wanted = { ...every(), status }
    // A changed question reloads by itself.
    if (JSON.stringify(query) === JSON.stringify(wanted)) reload()
    else Object.assign(query, wanted)
  }

  const goToTop = () => void nextTick(() => toTop('instant'))

  watch(
    requestedMineStatus,
    (wanted) => {
      if (!wanted) return
      requestedMineStatus.value = null
      showEvery(wanted.status)
      linked = wanted.status
      isOver = false
      goToTop()
    },
    { immediate: true },
  )

  watch(
    () => query.status,
    (chosen) => chosen !== linked && (linked = 'all'),
  )
  follow(() => (isOver = true))
  page.onHide(() => {
    const tab = pages.value.find(({ path }) => isTabPath(path))
    if (tab?.path !== page.path) isOver = true
  })
  page.onShow(() => {
    // A strategy that was just started or created is at the top.
    if (takeMineRequest()) {
      showEvery()
      goToTop()
    } else if (isOver && linked !== 'all' && query.status === linked) query.status = 'all'
    if (isOver) linked = 'all'
  })
}
