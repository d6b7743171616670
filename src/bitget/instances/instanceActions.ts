import { shallowReactive } from 'vue'
import { DELETED } from '@/session/sharedChanges'
import { belongsToUser } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { codeOf, failureSays, ReplyError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { wasRefused } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { currentSession } from '@/api/session'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { expectAnswer, isBusy, whileBusy, type Deed } from '@/strategy/card/busyCards'
import { ensureNothingOpen, tellWhatStaysOpen } from '@/strategy/own/openPositions'
import { errorDetails, untoldBitgetFailure } from '../errors'
import { closingFailed, fetchInstance, type BitgetInstance } from './instance'
import { tellInstanceChange } from './instanceChanges'
import { fetchInstanceStanding } from './instanceStanding'
import { chooseStartAccount, settleRefusedAccount, type StartBody } from './startAccount'

export type InstanceAction = 'start' | 'pause' | 'resume' | 'closePositions' | 'delete'

interface ActionRules {
  label: string
  deed: Deed
  /** The first thing to offer in this status. */
  isMain?: true
  /** The question beforehand, if it can't be undone. */
  question?: string
  /** The text once it is done. */
  done: string
  /** The status after it. */
  status?: string
  send: (id: string, body: StartBody) => Promise<unknown>
}

export const INSTANCE_ACTIONS: Record<InstanceAction, ActionRules> = {
  start: {
    label: 'mine_index_pages_bitgetActionStart',
    deed: 'start',
    isMain: true,
    done: 'mine_index_pages_bitgetActionStartDone',
    status: 'enabled',
    send: bitgetApi.startInstance,
  },
  pause: {
    label: 'mine_index_pages_bitgetActionPause',
    deed: 'pause',
    isMain: true,
    done: 'mine_index_pages_bitgetActionPauseDone',
    status: 'paused',
    send: bitgetApi.pauseInstance,
  },
  resume: {
    label: 'mine_index_pages_bitgetActionResume',
    deed: 'start',
    isMain: true,
    done: 'mine_index_pages_bitgetActionResumeDone',
    status: 'enabled',
    send: bitgetApi.resumeInstance,
  },
  closePositions: {
    label: 'mine_index_pages_bitgetActionClosePositions',
    deed: 'close',
    question: 'mine_index_pages_bitgetActionClosePositionsConfirm',
    done: 'mine_index_pages_bitgetActionClosePositionsSubmitted',
    send: bitgetApi.closePositions,
  },
  delete: {
    label: 'mine_index_pages_bitgetActionDelete',
    deed: 'delete',
    question: 'strategy_index_pages_text101',
    done: 'mine_index_pages_bitgetActionDeleteDone',
    status: DELETED,
    send: bitgetApi.removeInstance,
  },
}

const OWN_ACTIONS: Record<string, InstanceAction> = { created: 'start', enabled: 'pause', paused: 'resume' }
const UNDELETABLE = ['enabled', 'stopping', 'deleting', 'deleted']
const CLOSING_STATUSES = ['enabled', 'paused', 'stopped']

/** What can be done with an instance in its current state, the most useful first. */
export function allowedActions({
  status,
  flattenState,
}: Pick<BitgetInstance, 'status' | 'flattenState'>): InstanceAction[] {
  const own = OWN_ACTIONS[status]
  const actions: InstanceAction[] = own ? [own] : []
  if (CLOSING_STATUSES.includes(status) && flattenState !== 'requested') actions.push('closePositions')
  if (!UNDELETABLE.includes(status)) actions.push('delete')
  return actions
}

/** A key among those of all strategies, whose ids may be the same. */
const markOf = (id: string) => ({ id: `bitget ${id}` })

/** On cards and pages alike, the button of a running action shows that, and further taps do nothing. */
export const isInstanceBusy = (id: string, ...deeds: Deed[]): boolean => isBusy(markOf(id), ...deeds)

/** Marks it for other work, such as loading an editor. */
export const whileInstanceBusy = (id: string, deed: Deed, work: () => Promise<unknown>) =>
  whileBusy(markOf(id), work, deed)

/**
 * Asks the user if necessary, does it, and reports the result, also to all screens, through `followInstanceChanges`
 * and `runOf`. True once it is done.
 */
export async function runInstanceAction(action: InstanceAction, instance: BitgetInstance): Promise<boolean> {
  let isDone = false
  await whileInstanceBusy(instance.id, INSTANCE_ACTIONS[action].deed, async () => {
    isDone = await run(action, instance)
  })
  return isDone
}

async function run(action: InstanceAction, instance: BitgetInstance): Promise<boolean> {
  const { label, deed, question, done, status } = INSTANCE_ACTIONS[action]
  const session = currentSession()
  /** While a question was open, another user may have signed in. */
  const isLeft = () => session !== currentSession()

  if (action === 'delete' && !allowedActions(instance).includes(action)) {
    toast(
      instance.status === 'enabled'
        ? 'strategy_index_pages_text99'
        : 'mine_index_pages_bitgetDeleteStopFirst',
    )
    return false
  }
  if (action === 'delete' && !(await ensureNothingOpen(holderOf(instance)))) return false
  const body = deed === 'start' ? await chooseStartAccount(instance) : {}
  if (!body || isLeft()) return false
  // Only a running instance opens new positions after that.
  const asks = action === 'closePositions' && instance.status !== 'enabled' ? 'bg_close_idle' : question
  const content = asks && $tr(asks, { title: instance.title })
  if (content && !(await confirm({ title: label, content, confirmText: label, danger: true }))) return false
  if (isLeft()) return false

  const counts = action === 'pause' ? expectAnswer(markOf(instance.id)) : () => true
  let outcome = await send(action, instance, body)
  if (outcome !== 'done' && outcome !== 'unknown' && deed === 'start') {
    const { reason, details } = errorDetails(outcome)
    const settled = await settleRefusedAccount(reason, details)
    if (isLeft()) return false
    if (settled) outcome = await send(action, instance, settled)
  }
  if (!counts(outcome !== 'unknown') || isLeft()) return false

  if (outcome === 'done') {
    toast(done)
    tellInstanceChange(instance, status)
    if (action === 'closePositions') void followClosing(instance)
    if (action === 'pause') void tellWhatIsLeft(instance)
    return true
  }
  // The screens load its state again: the service may have paused it, or may have accepted the request after all.
  tellInstanceChange(instance)
  if (outcome === 'unknown') {
    const isClosing = action === 'closePositions'
    toast(isClosing ? 'strategy_close_positions_unanswered' : 'bg_action_unanswered', { duration: 4000 })
  } else if (isAccountGone(outcome)) {
    await confirm({
      title: 'mine_index_pages_bitgetCredentialUnavailableTitle',
      content: 'mine_index_pages_bitgetCredentialUnavailableGuide',
      showCancel: false,
    })
  } else toast(untoldBitgetFailure(outcome, 'mine_index_pages_bitgetActionFailed'))
  return false
}

/** After a pause, users must not lose sight of what it still holds. */
export async function tellWhatIsLeft(instance: BitgetInstance): Promise<void> {
  if (!isBeingClosed(instance)) await tellWhatStaysOpen(holderOf({ ...instance, status: 'paused' }))
}

const holderOf = (instance: BitgetInstance) => ({
  title: instance.title,
  fetchStanding: () => fetchInstanceStanding(instance.id),
  close: () =>
    isBeingClosed(instance)
      ? toast('mine_index_pages_bitgetStrategyFlattenRequested')
      : runInstanceAction('closePositions', instance),
})

/** The error if it was refused; "unknown" if the answer was lost and the service doesn't show a result either. */
async function send(
  action: InstanceAction,
  instance: BitgetInstance,
  body: StartBody,
): Promise<'done' | 'unknown' | Error> {
  try {
    await INSTANCE_ACTIONS[action].send(instance.id, body)
    return 'done'
  } catch (error) {
    const isRefused = wasRefused(error)
    // A pause is also refused if an earlier tap has already paused it.
    const mayBeDone = !isRefused || action === 'pause'
    if (mayBeDone && (await hasHappened(action, instance).catch(() => false))) return 'done'
    return isRefused ? (error as Error) : 'unknown'
  }
}

async function hasHappened(action: InstanceAction, before: BitgetInstance): Promise<boolean> {
  try {
    const now = await fetchInstance(before.id)
    if (!now) return false
    return action === 'closePositions'
      ? now.flattenState !== '' && now.flattenRequestedAt !== before.flattenRequestedAt
      : now.status === INSTANCE_ACTIONS[action].status
  } catch (error) {
    return action === 'delete' && isNotFound(error)
  }
}

export const isNotFound = (error: unknown) =>
  error instanceof ReplyError && [error.statusCode, Number(codeOf(error))].includes(404)

const GONE_REASONS = ['CREDENTIAL_INACTIVE', 'CREDENTIAL_INVALID', 'ACCOUNT_UNBOUND', 'ACCOUNT_INACTIVE']
/** Some refusals say so only in words. */
const GONE_WORDS = /已解绑|账户不可用|账户已失效/

const isAccountGone = (error: Error) =>
  GONE_REASONS.includes(errorDetails(error).reason) || failureSays(error, GONE_WORDS)

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

const CLOSING_TRIES = 24
const CLOSING_PAUSE_MS = 2500

/** Instances whose request to close everything was accepted here, but isn't carried out yet. */
const closing = shallowReactive(new Set<string>())
belongsToUser(() => closing.clear())

export const isBeingClosed = ({ id, flattenState }: BitgetInstance): boolean =>
  flattenState === 'requested' || closing.has(id)

/**
 * The service has accepted the request, and the exchange carries it out. In the meantime, users can do everything
 * else.
 */
async function followClosing(instance: BitgetInstance): Promise<void> {
  const { id } = instance
  const session = currentSession()
  closing.add(id)
  let told = 'mine_index_pages_bitgetStrategyFlattenPending'
  for (let tries = 0; tries < CLOSING_TRIES; tries++) {
    await wait(CLOSING_PAUSE_MS)
    if (session !== currentSession()) return
    const reply = unwrapData(await bitgetApi.getInstanceRuntime(id).catch(() => null))
    if (session !== currentSession()) return
    const result = fieldsOf(fieldsOf(reply).record('close_positions'))
    const state = result.line('flatten_state').toLowerCase()
    if (state === 'done') told = 'mine_index_pages_bitgetStrategyFlattenDone'
    else if (state === 'failed') told = closingFailed(result.line('flatten_result'))
    else continue
    break
  }
  closing.delete(id)
  toast(told)
  tellInstanceChange(instance)
}
