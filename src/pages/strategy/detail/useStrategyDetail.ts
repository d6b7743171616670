import { computed } from 'vue'
import { usePage } from '@/platform/pages'
import { tappedCard } from '@/strategy/card/detailPage'
import { pickKnownRunStatus } from '@/strategy/card/runStatus'
import { followStrategyChanges, withRunStatus } from '@/strategy/card/strategyChanges'
import { readStrategyId, strategyRefOf } from '@/strategy/card/strategyRef'
import { useLoaded } from '@/ui/useLoaded'
import { fetchEquityCurve } from './equityCurve'
import { fetchStrategyDetail } from './strategyDetail'

/** The strategy in the page's address. Until its record is there, the data of the tapped card shows. */
export function useStrategyDetail() {
  const { query, visible } = usePage()
  const id = readStrategyId(query)
  const tapped = tappedCard(id)
  const statusBefore = pickKnownRunStatus(query.userRunStatus || query.runStatus)

  const detail = useLoaded(() => fetchStrategyDetail(id), { when: () => id !== '' })
  const curve = useLoaded(() => fetchEquityCurve(id), { when: () => id !== '' })
  const card = computed(() => {
    const known = detail.data?.card ?? tapped
    return known && { ...known, userRunStatus: known.userRunStatus || statusBefore || undefined }
  })

  /** For parts of the page that load their own data. */
  const strategy = computed(() => strategyRefOf(id, card.value))

  followStrategyChanges(({ id: changed, status }) => {
    if (changed === id && status && status !== 'deleted' && detail.data)
      detail.data = { ...detail.data, card: withRunStatus(detail.data.card, status) }
    // A hidden page renews everything when it shows.
    if (visible.value) void detail.reload()
  })

  return { id, detail, card, strategy, curve }
}
