import { CallError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { reachStatus } from '@/strategy/record/changeForSure'
import { readStatusReply } from '@/strategy/record/fetchRunStatus'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'

const PAUSE = { what: 'strategy_index_pages_text15', failure: 'strategy_edit_pause_failed_status' }
const RESUME = { what: 'strategy_edit_resume_ask_confirm', failure: 'strategy_edit_resume_failed_default' }

/** Resolves once it has the status. If the reply doesn't say so, the service is asked. */
async function change(
  id: string,
  status: 'paused' | 'active',
  { what, failure }: typeof PAUSE,
  send: () => Promise<unknown>,
) {
  async function sendAndRead() {
    if (readStatusReply(await send()) !== status) throw new CallError($tr(failure))
  }
  try {
    await reachStatus(id, status, sendAndRead, what)
  } finally {
    tellStrategyChange({ id })
  }
}

/** Pauses a strategy for a save that needs this. */
export const pauseRun = (id: string) => change(id, 'paused', PAUSE, () => strategyApi.pause(id))

/** Resumes it afterwards. */
export const resumeRun = (id: string) => change(id, 'active', RESUME, () => strategyApi.resume(id))
