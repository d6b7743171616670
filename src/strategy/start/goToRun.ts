import { inTime } from '@/api/inTime'
import { toast } from '@/platform/dialogs'
import type { StrategyCard } from '@/strategy/record/card'
import { fetchRunStatus } from '@/strategy/record/fetchRunStatus'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { goToMineWith, goToMyStrategies } from '@/strategy/tabRequests'
import { leadToRun } from './libraryRun'

/** In ms. After that, the card's own word counts. */
const PATIENCE = 2000

/**
 * Goes to what the user runs or has paused of a strategy. Another phone may have changed that since the card was
 * loaded. `isHere`: he hasn't left the page in the meantime.
 */
export async function goToRun(
  { id, userRunStatus: shown = '' }: StrategyCard,
  isHere: () => boolean,
): Promise<void> {
  const status = await inTime(fetchRunStatus(id), PATIENCE).catch(() => shown)
  if (!isHere()) return
  if (status === 'deleted') toast('strategy_gone')
  else if (status === 'active') await leadToRun(id, status)
  else {
    if (status !== shown) tellStrategyChange({ id, status })
    await (status ? goToMineWith(status) : goToMyStrategies())
  }
}
