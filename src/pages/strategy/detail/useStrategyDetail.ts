import { computed, ref } from 'vue'
import { currentToken } from '@/api/session'
import { usePage } from '@/platform/pages'
import { tappedCard } from '@/strategy/card/detailPage'
import { pickKnownRunStatus } from '@/strategy/record/runStatus'
import { followStrategyChanges } from '@/strategy/record/strategyChanges'
import { readStrategyId, strategyRefOf } from '@/strategy/record/strategyRef'
import { useLoaded } from '@/ui/useLoaded'
import { fetchStrategyDetail, readStrategyDetail, withRun } from './strategyDetail'

/** The strategy in the page's address. Until its record is there, the data of the tapped card shows. */
export function useStrategyDetail() {
  const { query, visible } = usePage()
  const id = readStrategyId(query)
  const tapped = tappedCard(id)
  /** Until the service says whether the strategy runs, so that nothing that runs is offered again. */
  const statusBefore = ref(pickKnownRunStatus(query.userRunStatus || query.runStatus))

  const detail = useLoaded(() => fetchStrategyDetail(id), { when: () => id !== '' })
  const card = computed(() => {
    const known = detail.data?.card ?? tapped
    const before = currentToken.value && (known?.userRunStatus || statusBefore.value)
    return known && { ...known, userRunStatus: (detail.data?.run ?? before) || undefined }
  })

  /** The figures and settings of the tapped card, if it has them, until the strategy's own are there. */
  const basics = computed(() => {
    if (detail.data) return detail.data
    const before = tapped?.row && readStrategyDetail(tapped.row, id)
    return before?.defaults.length ? before : undefined
  })

  /** For parts of the page that load their own data. */
  const strategy = computed(() => strategyRefOf(id, card.value))

  followStrategyChanges(({ id: changed, status }) => {
    if (changed === id && status) {
      // There is nothing left to load.
      if (status === 'deleted') return
      statusBefore.value = status
      if (detail.data) detail.data = withRun(detail.data, status)
    }
    // A hidden page renews everything when it shows.
    if (visible.value) void detail.reload()
  })

  return { id, detail, card, basics, strategy }
}
