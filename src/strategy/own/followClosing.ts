import { toast } from '@/platform/dialogs'
import { serviceNow } from '@/platform/serviceTime'
import type { StrategyCard } from '@/strategy/record/card'
import { untilClosed } from '@/strategy/record/closing'
import { lateText } from '@/strategy/record/lateText'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { fetchOwnStanding } from './ownStanding'

/**
 * The service has agreed to close all that a strategy holds. Its page and cards renew once the exchange has done it. If
 * the strategy still runs, it may open something new in the meantime.
 */
export function followClosing({ id, title }: Pick<StrategyCard, 'id' | 'title'>): Promise<void> {
  const asked = serviceNow()
  return untilClosed(
    id,
    async () => {
      const { positions } = await fetchOwnStanding(id)
      return positions?.every(({ openedAt }) => openedAt && openedAt > asked) || undefined
    },
    (isClosed) => {
      if (!isClosed) toast(lateText(title, 'strategy_close_positions_pending'), { duration: 4000 })
      tellStrategyChange({ id })
    },
  )
}
