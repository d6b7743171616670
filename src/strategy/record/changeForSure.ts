import { sendOrFind } from '@/api/lostAnswer'
import { fetchRunStatus } from './fetchRunStatus'
import { tellStrategyChange, type StrategyChange } from './strategyChanges'

/**
 * Changes a strategy's status, and reports only what has really happened: if the answer is lost, the service is asked
 * for the status.
 */
export async function changeForSure(
  id: string,
  status: NonNullable<StrategyChange['status']>,
  send: () => Promise<unknown>,
): Promise<void> {
  try {
    await sendOrFind(send, async () => ((await fetchRunStatus(id)) === status ? status : null))
    tellStrategyChange({ id, status })
  } catch (error) {
    // It may have worked anyway, and show later.
    tellStrategyChange({ id })
    throw error
  }
}
