import { toast } from '@/platform/dialogs'
import { isByUser } from '@/strategy/record/accessCode'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { goToMineWith } from '@/strategy/tabRequests'
import type { PreparedStart } from './startStrategy'

/** The user's own run of a strategy. */
export type OwnRun = 'active' | 'paused'

/** The run because of which a start would create a second copy. A strategy of the user's own goes on after a pause. */
export function runInTheWay(row: object, status = readOwnRunStatus(row)): OwnRun | null {
  if (status === 'active') return status
  return status === 'paused' && !isByUser(normalizeStrategyCard(row)) ? status : null
}

export const RUN_IN_THE_WAY: Record<OwnRun, string> = {
  active: 'strategy_start_running',
  paused: 'strategy_start_paused',
}

/** In place of a start. */
export async function leadToRun(id: string, status: OwnRun): Promise<PreparedStart> {
  tellStrategyChange({ id, status })
  toast(RUN_IN_THE_WAY[status], { duration: 4000 })
  await goToMineWith(status)
  return {}
}
