import { failureSays, isMissing } from '@/api/failure'
import { sendOrFind, wasRefused } from '@/api/lostAnswer'
import { currentSession } from '@/api/session'
import { confirm, toast } from '@/platform/dialogs'
import { DELETED } from '@/session/sharedChanges'
import { noteMissedDeed } from '@/strategy/own/missedDeeds'
import { isUrgent, type Deed } from '@/strategy/record/busyCards'
import { errorDetails, untoldBitgetFailure } from '../errors'
import { fetchInstance, type BitgetInstance } from './instance'
import { tellInstanceChange } from './instanceChanges'
import type { StartBody } from './startAccount'

/** What the service is asked to do with an instance. */
export interface InstanceRequest {
  deed: Deed
  send: (id: string, body: StartBody) => Promise<unknown>
  /** The text once it is done. */
  done: string
  /** The text if nobody knows whether it is done. */
  unanswered?: string
  /** What to do about it if its account is no longer bound. */
  withoutAccount?: string
  /** The status after it. */
  status?: string
  /** Whether the instance shows that it is done, if its status doesn't. */
  showsIn?: (now: BitgetInstance, before: BitgetInstance) => boolean
}

/**
 * The error if it was refused; "unknown" if the answer was lost and the service doesn't show a result either; "left" if
 * it wasn't sent, because its user has gone.
 */
type Outcome = 'done' | 'unknown' | 'left' | Error

export type InstanceCall = ReturnType<typeof instanceCall>

/** Sends a request for the user who is signed in now, and tells nobody else what has come of it. */
export function instanceCall(request: InstanceRequest, instance: BitgetInstance) {
  const session = currentSession()
  /** While a question was open, another user may have signed in. */
  const isLeft = () => session !== currentSession()

  async function send(body: StartBody = {}): Promise<Outcome> {
    if (isLeft()) return 'left'
    try {
      await sendOrFind<unknown>(
        () => request.send(instance.id, body),
        async () => (await hasHappened()) || null,
      )
      return 'done'
    } catch (error) {
      // Another phone has deleted it.
      if (request.status === DELETED && isMissing(error)) return 'done'
      return wasRefused(error) ? (error as Error) : 'unknown'
    }
  }

  async function hasHappened(): Promise<boolean> {
    const { status, showsIn } = request
    try {
      const now = await fetchInstance(instance.id)
      if (!now) return false
      return showsIn ? showsIn(now, instance) : now.status === status
    } catch (error) {
      return status === DELETED && isMissing(error)
    }
  }

  /** Tells the user and all screens. True if it is done. */
  async function tell(outcome: Outcome): Promise<boolean> {
    if (isLeft()) return false
    if (outcome === 'done') {
      toast(request.done)
      tellInstanceChange(instance, request.status)
      return true
    }
    if (isUrgent(request.deed)) noteMissedDeed(outcome, 'bitget', request.deed, instance)
    // The screens load its state again: the service may have paused it, or may have accepted the request after all.
    tellInstanceChange(instance)
    if (!(outcome instanceof Error)) {
      toast(request.unanswered ?? 'bg_action_unanswered', { duration: 4000 })
    } else if (isAccountGone(outcome)) {
      await confirm({
        title: 'mine_index_pages_bitgetCredentialUnavailableTitle',
        content: request.withoutAccount ?? 'mine_index_pages_bitgetCredentialUnavailableGuide',
        showCancel: false,
      })
    } else toast(untoldBitgetFailure(outcome, 'mine_index_pages_bitgetActionFailed'))
    return false
  }

  return { isLeft, send, hasHappened, tell }
}

const GONE_REASONS = ['CREDENTIAL_INACTIVE', 'CREDENTIAL_INVALID', 'ACCOUNT_UNBOUND', 'ACCOUNT_INACTIVE']
/** Some refusals say so only in words. */
const GONE_WORDS = /已解绑|账户不可用|账户已失效/

const isAccountGone = (error: Error) =>
  GONE_REASONS.includes(errorDetails(error).reason) || failureSays(error, GONE_WORDS)
