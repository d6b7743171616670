import { CallError } from '@/api/failure'
import { wasRefused } from '@/api/lostAnswer'
import { sendForSure } from '@/api/sendForSure'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { deedText, findStatus } from '@/strategy/record/changeForSure'
import { readStatusReply } from '@/strategy/record/fetchRunStatus'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'

/** Resolves once it has the status. If the reply doesn't say so, the service is asked. */
async function change(
  id: string,
  status: 'paused' | 'active',
  failure: string,
  send: () => Promise<unknown>,
) {
  const find = () => findStatus(id, status)
  try {
    await sendForSure<unknown>(
      { what: deedText(status) },
      async () => {
        if (readStatusReply(await send()) !== status) throw new CallError($tr(failure))
      },
      find,
    )
  } catch (error) {
    // It is also refused if an earlier tap or another phone has done it.
    if (!wasRefused(error) || !(await find().catch(() => null))) throw error
  } finally {
    tellStrategyChange({ id })
  }
}

/** Pauses a strategy for a save that needs this. */
export const pauseRun = (id: string) =>
  change(id, 'paused', 'strategy_edit_pause_failed_status', () => strategyApi.pause(id))

/** Resumes it afterwards. */
export const resumeRun = (id: string) =>
  change(id, 'active', 'strategy_edit_resume_failed_default', () => strategyApi.resume(id))
