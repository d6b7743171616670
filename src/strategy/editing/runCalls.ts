import { sendOrFind } from '@/api/lostAnswer'
import { strategyApi } from '@/api/strategy'
import { fetchRunStatus } from '@/strategy/record/fetchRunStatus'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'

/** If the answer is lost, the service is asked for the strategy's status. */
async function change(id: string, status: 'paused' | 'active', send: () => Promise<unknown>) {
  try {
    return await sendOrFind(send, async () => ((await fetchRunStatus(id)) === status ? { status } : null))
  } finally {
    tellStrategyChange({ id })
  }
}

/** Pauses a strategy for a save that needs this. */
export const pauseRun = (id: string) => change(id, 'paused', () => strategyApi.pause(id))

/** Resumes it afterwards. */
export const resumeRun = (id: string) => change(id, 'active', () => strategyApi.resume(id))
