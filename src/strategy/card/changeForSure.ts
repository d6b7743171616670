import { sendOrFind } from '@/api/lostAnswer'
import { fetchRunStatus } from './fetchRunStatus'
import { tellStrategyChange, type StrategyChange } from './strategyChanges'

/** Tells only what has happened: where the answer is lost, the service is asked how the strategy stands. */
export async function changeForSure(
  id: string,
  status: NonNullable<StrategyChange['status']>,
  send: () => Promise<unknown>,
): Promise<void> {
  try {
    await sendOrFind(send, async () => ((await fetchRunStatus(id)) === status ? status : null))
    tellStrategyChange({ id, status })
  } catch (error) {
    // It may have got through all the same, and show later.
    tellStrategyChange({ id })
    throw error
  }
}
