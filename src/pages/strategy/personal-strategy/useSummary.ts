import { useWeexConnection } from '@/account/weexConnection'
import { usePage } from '@/platform/pages'
import { followStrategyChanges } from '@/strategy/card/strategyChanges'
import { fetchEarnings, lastEarnings } from '@/strategy/earnings'
import { fetchPositionProfits } from '@/strategy/positionProfits'
import { useLoaded } from '@/ui/useLoaded'
import { fetchOpenPositions } from './openPositions'

export type Summary = ReturnType<typeof useSummary>

/** What all the user's strategies have earned and hold. Each part shows as soon as it is there. */
export function useSummary() {
  const weex = useWeexConnection()
  const about = () => weex.changes
  const earnings = useLoaded(fetchEarnings, { about, initial: lastEarnings() })
  const month = useLoaded(fetchMonthPnl, { about })
  const positions = useLoaded(fetchOpenPositions, { about })
  const parts = [earnings, month, positions]
  const reload = () => Promise.all(parts.map((part) => part.reload()))

  const { visible } = usePage()
  followStrategyChanges(() => visible.value && void reload())

  return { earnings, month, positions, reload }
}

/** The earnings of positions that were closed in the last 30 days. */
async function fetchMonthPnl(): Promise<number | null> {
  return (await fetchPositionProfits({ page: 1, page_size: 1, days: 30 })).summary
}
