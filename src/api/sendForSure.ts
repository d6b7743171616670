import { $tr } from '@/locale'
import { endToast, toast } from '@/platform/dialogs'
import { steadyNow } from '@/platform/steadyClock'
import { CallError } from './failure'
import { inTime } from './inTime'
import { wasRefused } from './lostAnswer'
import { currentSession } from './session'

/** In ms. */
const CALL_TIME = 5000
const PAUSE = 1000
/** A slow service may still do it within this time, so "nothing has happened" doesn't count before. */
const SLOW = 5000
const PATIENCE = 20_000

/** Nobody knows whether it was done. */
export class UnansweredError extends CallError {}

/** For the user, as texts: what he has asked for, in the words of its button, and where he can see what came of it. */
export interface Wish {
  what: string
  where?: string
}

/**
 * Sends something that moves money. If the answer is lost, `find` asks the service what has come of it, for as long as
 * the line is down; null means that nothing has, and it rejects if nobody can say. Then this rejects with an
 * `UnansweredError`, which tells the user where to look. Any other error means that it was not done: `wasRefused`.
 */
export async function sendForSure<Result>(
  { what, where = 'tab.personalStrategy' }: Wish,
  send: () => Promise<Result>,
  find: () => Promise<Result | null>,
): Promise<Result> {
  try {
    return await send()
  } catch (error) {
    // An error that isn't a call's own comes from reading the answer.
    if (error instanceof CallError && wasRefused(error)) throw error
    const texts = { what: $tr(what), where: $tr(where) }
    const note = $tr('lost_answer_search', texts)
    const found = await findForSure(find, () => toast(note, { duration: PATIENCE + CALL_TIME }))
      .catch((unanswered: CallError) => {
        unanswered.message = $tr('lost_answer_unknown', texts)
        throw unanswered
      })
      .finally(() => endToast(note))
    if (found !== null) return found
    const undone = error instanceof CallError ? error : new CallError()
    undone.isUndone = true
    throw undone
  }
}

/**
 * Finds out what has come of something that was just sent. Null only if nothing has, and that still holds after a
 * while. `wait` is called once if the first look doesn't tell.
 */
export async function findForSure<Result>(
  find: () => Promise<Result | null>,
  wait?: () => void,
): Promise<Result | null> {
  const since = steadyNow()
  const session = currentSession()
  for (let tries = 0; ; tries++) {
    const time = steadyNow() - since
    const answer = await inTime(find(), CALL_TIME).then(
      (found) => ({ found }),
      (error: unknown) => ({ error }),
    )
    if ('found' in answer && (answer.found !== null || time >= SLOW)) return answer.found
    const isSignedOut = session !== currentSession()
    const leadsToLogin = 'error' in answer && answer.error instanceof CallError && answer.error.leadsToLogin
    const isOver = isSignedOut || leadsToLogin || steadyNow() - since >= PATIENCE
    if (isOver) {
      const unanswered = new UnansweredError()
      // The next user isn't told; this one is asked again once he is back.
      unanswered.isTold = isSignedOut || leadsToLogin
      unanswered.leadsToLogin = leadsToLogin
      throw unanswered
    }
    if (!tries) wait?.()
    await new Promise((resolve) => setTimeout(resolve, PAUSE))
  }
}
