import { sendOrFind } from '@/api/lostAnswer'
import { strategyApi } from '@/api/strategy'
import { fetchRunStatus } from '@/strategy/card/fetchRunStatus'
import { tellStrategyChange } from '@/strategy/card/strategyChanges'

/** Where the answer gets lost, the service is asked how the strategy stands. */
async function change(id: string, status: 'paused' | 'active', send: () => Promise<unknown>) {
  try {
    return await sendOrFind(send, async () => ((await fetchRunStatus(id)) === status ? { status } : null))
  } finally {
    tellStrategyChange({ id })
  }
}

/** The pause and the resume for a save that needs them. */
export const pauseRun = (id: string) => change(id, 'paused', () => strategyApi.pause(id))
export const resumeRun = (id: string) => change(id, 'active', () => strategyApi.resume(id))
