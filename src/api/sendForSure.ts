import { $tr } from '@/locale'
import { dialogs, endToast, toast } from '@/platform/dialogs'
import { steadyNow } from '@/platform/steadyClock'
import { CallError, NetworkError } from './failure'
import { inTime } from './inTime'
import { wasRefused } from './lostAnswer'
import { currentSession, isPresent } from './session'

/** In ms. A call that takes longer is looked for while it hangs. */
const HANGS = 5000
/** For a look at what has come of it. */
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
 * Asks the service what has come of a call; null if nothing has. Rejects if nobody can say. While the call `hangs`, only
 * what is complete counts.
 */
export type Find<Result> = (hangs: boolean) => Promise<Result | null>

/**
 * Sends something that moves money. If the answer is lost, `find` looks for what has come of it, for 20 s. If nobody
 * can say even then, this rejects with an `UnansweredError`, which tells the user where to look. Any other error means
 * that it was not done: `wasRefused`.
 */
export async function sendForSure<Result>(
  wish: Wish,
  send: () => Promise<Result>,
  find: Find<Result>,
): Promise<Result> {
  const session = currentSession()
  try {
    const call = send()
    return await Promise.race([call, findMeanwhile(call, wish, find)])
  } catch (error) {
    // An error that isn't a call's own comes from reading the answer.
    if (error instanceof CallError && wasRefused(error)) throw error
    ensurePresent(session)
    const found = await searchFor(wish, () => find(false))
    if (found !== null) return found
    // The network may be to blame, but what counts for the user is that nothing has happened.
    const reason = error instanceof CallError && !(error instanceof NetworkError) ? error.message : ''
    const undone = new CallError(reason || undoneText(wish))
    undone.isUndone = true
    throw undone
  } finally {
    endToast(searchNote(wish))
  }
}

/**
 * The answer to a call, or what the service shows to be done while it hangs. "Not done" doesn't count: the call may
 * still do it, and after the next tap it would be done twice.
 */
async function findMeanwhile<Result>(call: Promise<Result>, wish: Wish, find: Find<Result>): Promise<Result> {
  const session = currentSession()
  let isOver = false
  const end = () => void (isOver = true)
  call.then(end, end)
  const hangs = () => !isOver && isPresent(session)
  let patience = CALL_TIME
  let isTold = false
  for (await pass(HANGS); hangs(); await pass(2 * PAUSE)) {
    try {
      const found = await inTime(find(true), patience)
      if (found !== null) return found
    } catch (error) {
      // The user isn't sent there every second.
      if (error instanceof CallError && error.leadsToLogin) break
      patience = Math.min(2 * patience, PATIENCE)
    }
    // Once is enough: the user may have turned to something else.
    if (!isTold && hangs() && !dialogs.toast) toast(searchNote(wish))
    isTold = true
  }
  return call
}

const pass = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** For something that got no answer, once the service shows that nothing has come of it. */
export const undoneText = ({ what }: Wish) => $tr('lost_answer_undone', { what: $tr(what) })

const searchNote = ({ what }: Wish) => $tr('lost_answer_search', { what: $tr(what) })

/** Another message may have taken its place. */
const say = (note: string) => dialogs.toast ?? toast(note, { duration: PATIENCE + CALL_TIME })

interface Search {
  /** When it was sent. */
  since?: number
  /** It was answered, so no message says the contrary. */
  isAnswered?: boolean
}

/** `findForSure` with a word to the user: what is being looked for, and in the end where to look himself. */
export async function searchFor<Result>(
  wish: Wish,
  find: () => Promise<Result | null>,
  { since, isAnswered }: Search = {},
): Promise<Result | null> {
  const note = searchNote(wish)
  try {
    return await findForSure(find, isAnswered ? undefined : () => say(note), since)
  } catch (error) {
    const { what, where = 'tab.personalStrategy' } = wish
    if (error instanceof UnansweredError)
      error.message ||= $tr('lost_answer_unknown', { what: $tr(what), where: $tr(where) })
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
  let patience = CALL_TIME
  for (;;) {
    const time = steadyNow() - since
    const answer = await inTime(find(), patience).then(
      (found) => ({ found }),
      (error: unknown) => ({ error }),
    )
    ensurePresent(session)
    if ('found' in answer && (answer.found !== null || time >= SLOW)) return answer.found
    if ('error' in answer && answer.error instanceof UnansweredError) throw answer.error
    const leadsToLogin = 'error' in answer && answer.error instanceof CallError && answer.error.leadsToLogin
    const now = steadyNow() - since
    if (leadsToLogin || now >= PATIENCE) {
      // Who has to sign in is asked again once he is back.
      throw Object.assign(new UnansweredError(), { isTold: leadsToLogin, leadsToLogin })
    }
    // On a slow line, the calls of a look may take longer together.
    if (now - time >= patience) patience = Math.max(CALL_TIME, Math.min(2 * patience, PATIENCE - now))
    wait?.()
    await pass(PAUSE)
    ensurePresent(session)
  }
}

/** The service isn't asked in the name of the next user, and he isn't told. */
function ensurePresent(session: string): void {
  if (!isPresent(session)) throw Object.assign(new UnansweredError(), { isTold: true })
}
