import { failureSays, isMissing } from '@/api/failure'
import { findLater } from '@/api/findLater'
import { sendForSure, undoneText } from '@/api/sendForSure'
import { currentSession } from '@/api/session'
import { confirm, toast } from '@/platform/dialogs'
import { beginAttempt } from '@/session/attempt'
import { DELETED } from '@/session/sharedChanges'
import { noteMissedDeed } from '@/strategy/own/missedDeeds'
import { isUrgent, type Deed } from '@/strategy/record/busyCards'
import { lateText, nameIfLate } from '@/strategy/record/lateText'
import { errorDetails, untoldBitgetFailure } from '../errors'
import { readAgain, type BitgetInstance } from './instance'
import { tellInstanceChange } from './instanceChanges'
import type { StartBody } from './startAccount'

/** What the service is asked to do with an instance. */
export interface InstanceRequest {
  deed: Deed
  /** What its button says. */
  label: string
  send: (id: string, body: StartBody) => Promise<unknown>
  /** The text once it is done. */
  done: string
  /** What to do about it if its account is no longer bound. */
  withoutAccount?: string
  /** The status after it. */
  status?: string
  /** Whether the instance shows that it is done, if its status doesn't. */
  showsIn?: (now: BitgetInstance, before: BitgetInstance) => boolean
  /** For a start that has got through although the user has closed everything since. */
  tellAfterClosing?: (instance: BitgetInstance) => unknown
}

/** "left" if it wasn't sent, because its user has gone or has called it off. Errors are those of `sendForSure`. */
type Outcome = 'done' | 'left' | Error

export type InstanceCall = ReturnType<typeof instanceCall>

/**
 * Sends a request for the user who is signed in now, and tells nobody else what has come of it. `isInFront`: he waits in
 * front of its question, which names the strategy.
 */
export function instanceCall(
  request: InstanceRequest,
  instance: BitgetInstance,
  attempt = beginAttempt(),
  isInFront = false,
) {
  const session = currentSession()
  /** While a question was open, another user may have signed in. */
  const isLeft = () => session !== currentSession() || !attempt.isOpen()

  async function send(body: StartBody = {}): Promise<Outcome> {
    if (isLeft() || !attempt.maySend()) return 'left'
    if (!isInFront) named = nameIfLate(instance.title)
    try {
      await sendForSure<unknown>({ what: request.label }, () => request.send(instance.id, body), find)
      return 'done'
    } catch (error) {
      // Another phone has deleted it.
      return request.status === DELETED && isMissing(error) ? 'done' : (error as Error)
    }
  }

  /** Whether it is done by now; null if it isn't. Rejects if the service doesn't say. */
  async function find(): Promise<true | null> {
    const { status, showsIn } = request
    const now = await readAgain(instance)
    if (now instanceof Error) throw now
    return (showsIn ? showsIn(now, instance) : now.status === status) || null
  }

  let named: ReturnType<typeof nameIfLate> | undefined
  const say = (text: string) =>
    toast(text && attempt.isLeft() ? lateText(instance.title, text) : (named?.(text) ?? text))

  /** Tells the user and all screens. True if it is done. */
  async function tell(outcome: Outcome): Promise<boolean> {
    if (isLeft() || outcome === 'left') return false
    if (outcome === 'done') {
      say(request.done)
      tellInstanceChange(instance, request.status)
      return true
    }
    if (isUrgent(request.deed)) noteMissedDeed(outcome, 'bitget', request.deed, instance)
    // The screens load its state again: the service may have paused it, or may have accepted the request after all.
    tellInstanceChange(instance)
    if (isAccountGone(outcome)) {
      await confirm({
        title: 'mine_index_pages_bitgetCredentialUnavailableTitle',
        content: request.withoutAccount ?? 'mine_index_pages_bitgetCredentialUnavailableGuide',
        showCancel: false,
      })
    } else say(untoldBitgetFailure(outcome, 'mine_index_pages_bitgetActionFailed'))
    return false
  }

  /**
   * Nobody knows what has come of it. As soon as anybody does, the user is told, unless he no longer wants to know by then.
   * True if it was done.
   */
  async function follow(isWanted = () => true): Promise<boolean> {
    const found = await findLater(find).catch(() => undefined)
    if (!isWanted()) return false
    // By now, he has turned to something else.
    attempt.callOff()
    if (found === null) say(undoneText({ what: request.label }))
    return Boolean(found) && tell('done')
  }

  return { isLeft, send, find, tell, follow }
}

const GONE_REASONS = ['CREDENTIAL_INACTIVE', 'CREDENTIAL_INVALID', 'ACCOUNT_UNBOUND', 'ACCOUNT_INACTIVE']
/** Some refusals say so only in words. */
const GONE_WORDS = /已解绑|账户不可用|账户已失效/

const isAccountGone = (error: Error) =>
  GONE_REASONS.includes(errorDetails(error).reason) || failureSays(error, GONE_WORDS)
