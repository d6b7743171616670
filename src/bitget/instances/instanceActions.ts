import { bitgetApi } from '@/api/bitget'
import { isRefusal } from '@/api/lostAnswer'
import { UnansweredError } from '@/api/sendForSure'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { DELETED } from '@/session/sharedChanges'
import { belongsToUser } from '@/session/userState'
import { confirmDeletion, confirmMove, tellWhatStaysOpen, type Move } from '@/strategy/own/openPositions'
import type { UrgentDeed } from '@/strategy/record/busyCards'
import { openPnlText } from '@/strategy/record/openPnl'
import { obstacleOn } from '../obstacles'
import { expectInstanceAnswer, isInstanceAwaited, whileInstanceBusy } from './busyInstances'
import { followClosing, isBeingClosed } from './closing'
import { completeWith, readAgain, type BitgetInstance } from './instance'
import { instanceCall, type InstanceCall, type InstanceRequest } from './instanceCall'
import { lastPnl } from './instancePositions'
import { fetchInstanceStanding } from './instanceStanding'
import { forgetPause, notePause } from './pauseInEdit'
import { resumeInstance, startInstance } from './startInstance'

export type InstanceAction = 'start' | 'pause' | 'resume' | 'closePositions' | 'delete'

interface ActionRules extends InstanceRequest {
  /** The first thing to offer in this status. */
  isMain?: true
  /** Everything from the tap to its result: true once it is done. */
  run: (instance: BitgetInstance, request: InstanceRequest) => Promise<boolean>
}

export const INSTANCE_ACTIONS: Record<InstanceAction, ActionRules> = {
  start: {
    label: 'mine_index_pages_bitgetActionStart',
    deed: 'start',
    isMain: true,
    done: 'mine_index_pages_bitgetActionStartDone',
    status: 'enabled',
    send: bitgetApi.startInstance,
    run: startInstance,
    tellAfterClosing: offerPause,
  },
  pause: {
    label: 'mine_index_pages_bitgetActionPause',
    deed: 'pause',
    isMain: true,
    done: 'mine_index_pages_bitgetActionPauseDone',
    status: 'paused',
    send: bitgetApi.pauseInstance,
    run: pause,
  },
  resume: {
    label: 'mine_index_pages_bitgetActionResume',
    deed: 'start',
    isMain: true,
    done: 'mine_index_pages_bitgetActionResumeDone',
    status: 'enabled',
    send: bitgetApi.resumeInstance,
    run: resumeInstance,
    tellAfterClosing: offerPause,
  },
  closePositions: {
    label: 'mine_index_pages_bitgetActionClosePositions',
    deed: 'close',
    done: 'mine_index_pages_bitgetActionClosePositionsSubmitted',
    withoutAccount: 'bg_open_no_account',
    showsIn: (now, before) => now.flattenState !== '' && now.flattenRequestedAt !== before.flattenRequestedAt,
    send: bitgetApi.closePositions,
    run: close,
  },
  delete: {
    label: 'mine_index_pages_bitgetActionDelete',
    deed: 'delete',
    done: 'mine_index_pages_bitgetActionDeleteDone',
    status: DELETED,
    send: bitgetApi.removeInstance,
    run: remove,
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

/**
 * Asks the user if necessary, does it, and reports the result, also to all screens, through `followInstanceChanges`
 * and `runOf`. True once it is done.
 */
export async function runInstanceAction(action: InstanceAction, instance: BitgetInstance): Promise<boolean> {
  const rules = INSTANCE_ACTIONS[action]
  const run = () => rules.run(instance, rules)
  // A start marks the instance by itself, and not while the user reads its settings.
  if (rules.deed === 'start') return run()
  return (await whileInstanceBusy(instance.id, rules.deed, run)) ?? false
}

async function pause(instance: BitgetInstance, request: InstanceRequest): Promise<boolean> {
  notePause(instance.id)
  return sendUrgently(instance, instanceCall(request, instance), 'pause', () => tellWhatIsLeft(instance))
}

/** After an edit. Whoever has paused the instance during it doesn't want it to trade, whatever the edit has done. */
export async function keepPaused(edited: BitgetInstance): Promise<void> {
  if (!forgetPause(edited.id)) return
  const now = await readAgain(edited)
  if (now instanceof Error || now.status === 'enabled')
    await whileInstanceBusy(edited.id, 'pause', () =>
      sendUrgently(edited, instanceCall(INSTANCE_ACTIONS.pause, edited), 'pause'),
    )
}

/** He believes that it is over, but a start that hung has got through only now. */
async function offerPause(instance: BitgetInstance): Promise<void> {
  const agreed = await confirm({
    title: 'assessment_question_pages_text10',
    content: $tr('strategy_start_after_close', { title: instance.title }),
    confirmText: 'strategy_index_pages_text15',
    cancelText: 'strategy_close_positions_keep_running',
  })
  if (agreed) await runInstanceAction('pause', { ...instance, status: 'enabled' })
}

/** The last one of each kind, for each instance: what has come of those before is no news any more. */
const lastCalls = new Map<string, InstanceCall>()
belongsToUser(() => lastCalls.clear())

/**
 * The user can send it again if its answer hangs, and is told once. True if this call has done it. `next` follows then,
 * even if that shows only later.
 */
async function sendUrgently(
  { id }: BitgetInstance,
  call: InstanceCall,
  deed: UrgentDeed,
  next?: () => Promise<void>,
): Promise<boolean> {
  const { send, find, tell, follow } = call
  const key = `${deed} ${id}`
  lastCalls.set(key, call)
  const { counts } = expectInstanceAnswer(id, deed)
  let outcome = await send()
  // It is also refused if an earlier tap has already done it.
  if (isRefusal(outcome) && (await find().catch(() => null))) outcome = 'done'
  if (!counts(outcome instanceof Error ? outcome : undefined)) return false
  const isDone = await tell(outcome)
  if (isDone) void next?.()
  else if (outcome instanceof UnansweredError && !outcome.isTold) void followLost()
  return isDone

  async function followLost() {
    if (await follow(() => lastCalls.get(key) === call)) await next?.()
  }
}

/** Closes everything that the instance holds, once the user has agreed. */
async function close(instance: BitgetInstance, request: InstanceRequest): Promise<boolean> {
  const call = instanceCall(request, instance)
  // Who taps again because no answer has come has already agreed.
  if (isInstanceAwaited(instance.id, 'close')) return closeNow(instance, call)
  const promise = [
    'mine_index_pages_bitgetActionClosePositionsConfirm',
    ...(instance.status === 'enabled' ? ['bg_close_running'] : []),
  ]
  // It may work all the same: the service decides.
  const lines = obstacleOn(instance.credentialId) ? ['bg_open_no_account'] : promise
  const question = [openPnlText(lastPnl(instance)), ...lines.map((line) => $tr(line))]
  const agreed = await agrees('closePositions', question.filter(Boolean).join('\n'))
  return agreed && closeNow(instance, call)
}

async function closeNow(
  instance: BitgetInstance,
  call = instanceCall(INSTANCE_ACTIONS.closePositions, instance),
): Promise<boolean> {
  return sendUrgently(instance, call, 'close', () => followClosing(instance))
}

async function remove(instance: BitgetInstance, request: InstanceRequest): Promise<boolean> {
  const { send, tell } = instanceCall(request, instance)
  const { status, title } = instance
  if (!allowedActions(instance).includes('delete')) {
    toast(status === 'enabled' ? 'strategy_index_pages_text99' : 'mine_index_pages_bitgetDeleteStopFirst')
    return false
  }
  const ask = () => agrees('delete', $tr('strategy_index_pages_text101', { title }))
  return (await confirmDeletion(holderOf(instance), ask)) && tell(await send())
}

/** Asks before something that can't be undone. */
function agrees(action: InstanceAction, content: string): Promise<boolean> {
  const { label } = INSTANCE_ACTIONS[action]
  return confirm({ title: label, content, confirmText: label, danger: true })
}

/** After a pause, users must not lose sight of what it still holds. */
export async function tellWhatIsLeft(instance: BitgetInstance): Promise<void> {
  if (!isBeingClosed(instance)) await tellWhatStaysOpen(holderOf({ ...instance, status: 'paused' }))
}

/** Before an edit with another coin or account, for the same reason. */
export const mayMove = (instance: BitgetInstance, move: Omit<Move, 'starts'>) =>
  confirmMove(holderOf(instance), { ...move, starts: instance.status === 'enabled' })

function holderOf(instance: BitgetInstance) {
  let latest = instance
  return {
    title: instance.title,
    fetchStanding: () => fetchInstanceStanding(instance.id, (now) => (latest = completeWith(instance, now))),
    close(isAgreed: boolean) {
      if (isBeingClosed(latest)) toast('mine_index_pages_bitgetStrategyFlattenRequested')
      else if (isAgreed) void whileInstanceBusy(latest.id, 'close', () => closeNow(latest))
      else void runInstanceAction('closePositions', latest)
    },
  }
}
