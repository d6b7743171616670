import { useWeexConnection } from '@/account/weexConnection'
import { strategyDeeds } from '@/session/strategyDeeds'
import { fetchEarnings, lastEarnings } from '@/strategy/earnings'
import { fetchPositionProfits } from '@/strategy/positionProfits'
import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'
import { fetchOpenPositions } from './openPositions'

export type Summary = ReturnType<typeof useSummary>

/**
 * What all the user's strategies have earned and hold. Each part shows as soon as it is there. `renewCards` is called
 * when a strategy has opened or closed something by itself.
 */
export function useSummary(renewCards: () => unknown) {
  const weex = useWeexConnection()
  const options = { about: () => weex.changes, outdatedBy: strategyDeeds }
  const earnings = useLoaded(fetchEarnings, { ...options, initial: lastEarnings() })
  const month = useLoaded(fetchMonthPnl, options)
  const positions = useLoaded(fetchOpenPositions, options)
  async function renew() {
    const before = positions.data?.mark
    await positions.reload({ silent: true })
    if (positions.data?.mark === before) return
    // What a position stood at is now part of the earnings.
    for (const part of [earnings, month]) void part.reload({ silent: true })
    renewCards()
  }
  usePoll(renew, { every: 15_000, when: () => positions.data !== null })
  const parts = [earnings, month, positions]
  const reload = () => Promise.all(parts.map((part) => part.reload()))
  return { earnings, month, positions, reload }
}

/** The earnings of positions that were closed in the last 30 days. */
async function fetchMonthPnl(): Promise<number | null> {
  return (await fetchPositionProfits({ page: 1, page_size: 1, days: 30 })).summary
}
