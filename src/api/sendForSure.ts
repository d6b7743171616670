import { $tr } from '@/locale'
import { dialogs, endToast, toast } from '@/platform/dialogs'
import { steadyNow } from '@/platform/steadyClock'
import { CallError, NetworkError } from './failure'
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
  wish: Wish,
  send: () => Promise<Result>,
  find: () => Promise<Result | null>,
): Promise<Result> {
  try {
    return await send()
  } catch (error) {
    // An error that isn't a call's own comes from reading the answer.
    if (error instanceof CallError && wasRefused(error)) throw error
    // `send` itself may have looked for it already.
    const found = await searchFor(wish, error instanceof UnansweredError ? () => Promise.reject(error) : find)
    if (found !== null) return found
    // The network may be to blame, but what counts for the user is that nothing has happened.
    const reason = error instanceof CallError && !(error instanceof NetworkError) ? error.message : ''
    const undone = new CallError(reason || $tr('lost_answer_undone', { what: $tr(wish.what) }))
    undone.isUndone = true
    throw undone
  }
}

/** `findForSure` with a word to the user: what is being looked for, and in the end where to look himself. */
export async function searchFor<Result>(
  { what, where = 'tab.personalStrategy' }: Wish,
  find: () => Promise<Result | null>,
  since?: number,
): Promise<Result | null> {
  const texts = { what: $tr(what), where: $tr(where) }
  const note = $tr('lost_answer_search', texts)
  try {
    // Another message may have taken its place.
    const say = () => dialogs.toast ?? toast(note, { duration: PATIENCE + CALL_TIME })
    return await findForSure(find, say, since)
  } catch (error) {
    if (error instanceof UnansweredError) error.message ||= $tr('lost_answer_unknown', texts)
    throw error
  } finally {
    endToast(note)
  }
}

/**
 * Finds out what has come of something that was just sent, or at the time `since`. Null only if nothing has, and that
 * still holds after a while. `wait` is called after each look that doesn't tell.
 */
export async function findForSure<Result>(
  find: () => Promise<Result | null>,
  wait?: () => void,
  since = steadyNow(),
): Promise<Result | null> {
  const session = currentSession()
  for (;;) {
    const time = steadyNow() - since
    const answer = await inTime(find(), CALL_TIME).then(
      (found) => ({ found }),
      (error: unknown) => ({ error }),
    )
    if ('found' in answer && (answer.found !== null || time >= SLOW)) return answer.found
    if ('error' in answer && answer.error instanceof UnansweredError) throw answer.error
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
    wait?.()
    await new Promise((resolve) => setTimeout(resolve, PAUSE))
  }
}
