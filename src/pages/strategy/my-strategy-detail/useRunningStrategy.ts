import { computed, shallowRef } from 'vue'
import { usePage } from '@/platform/pages'
import { strategyDeeds } from '@/session/strategyDeeds'
import { tappedCard } from '@/strategy/card/detailPage'
import { followStrategyChanges, withChange } from '@/strategy/record/strategyChanges'
import { readStrategyId, strategyRefOf } from '@/strategy/record/strategyRef'
import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'
import { fetchExtras, fetchRunningStrategy } from './runningStrategy'

/** The strategy in the page's address. Until its record is there, the data of the tapped card shows. */
export function useRunningStrategy() {
  const { query } = usePage()
  const id = readStrategyId(query)
  const tapped = shallowRef(tappedCard(id))
  const record = useLoaded(() => fetchRunningStrategy(id), { when: () => id !== '' })
  // Another phone or the service may have paused it.
  usePoll(() => record.reload({ silent: true }), { every: 15_000, when: () => record.data !== null })
  const card = computed(() => record.data?.card ?? tapped.value)

  const extras = useLoaded(() => fetchExtras(id), {
    when: () => record.data !== null,
    whenShown: 'missing',
    outdatedBy: strategyDeeds,
    later: true,
  })
  const description = computed(
    () =>
      record.data?.description || extras.data?.description || (record.data ? '' : card.value?.description),
  )
  const figures = computed(() => ({
    winRate: card.value?.winRate,
    realized: card.value?.totalRealizedPnl,
    trades: card.value?.totalTradeCount,
    return7d: extras.data?.return7d ?? card.value?.return7d,
    totalReturn: extras.data?.totalReturn,
  }))
  /** For parts of the page that load their own data. */
  const strategy = computed(() => strategyRefOf(id, card.value))

  followStrategyChanges((change) => {
    if (change.id !== id || change.status === 'deleted') return
    if (record.data) record.data = { ...record.data, card: withChange(record.data.card, change) }
    if (tapped.value) tapped.value = withChange(tapped.value, change)
    // This also drops an answer that was asked for before the change.
    void record.reload()
  })

  return { id, record, card, strategy, description, figures }
}
