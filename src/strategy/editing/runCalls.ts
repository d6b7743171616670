import { sendOrFind } from '@/api/lostAnswer'
import { strategyApi } from '@/api/strategy'
import { fetchRunStatus, readStatusReply } from '@/strategy/record/fetchRunStatus'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'

/**
 * Returns the strategy's status. If the answer is lost or doesn't say it, the service is asked: nobody may think that a
 * strategy is paused while it trades.
 */
async function change(id: string, status: 'paused' | 'active', send: () => Promise<unknown>) {
  const find = async () => ((await fetchRunStatus(id)) === status ? { status } : null)
  try {
    const said = readStatusReply(await sendOrFind(send, find))
    return said ? { status: said } : await find()
  } finally {
    tellStrategyChange({ id })
  }
}

/** Pauses a strategy for a save that needs this. */
export const pauseRun = (id: string) => change(id, 'paused', () => strategyApi.pause(id))

/** Resumes it afterwards. */
export const resumeRun = (id: string) => change(id, 'active', () => strategyApi.resume(id))
