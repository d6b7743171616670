import { useWeexConnection } from '@/account/weexConnection'
import { CallError, showFailure, untoldFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { isRefusal } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { findLater } from '@/api/findLater'
import { sendForSure, UnansweredError, undoneText } from '@/api/sendForSure'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { steadyNow } from '@/platform/steadyClock'
import { lastPnl } from '@/strategy/performance/positions'
import { whileBusy, type UrgentDeed } from '@/strategy/record/busyCards'
import type { StrategyCard } from '@/strategy/record/card'
import { changeForSure, findStatus, reachStatus } from '@/strategy/record/changeForSure'
import { fetchRunStatus } from '@/strategy/record/fetchRunStatus'
import { lateText, nameIfLate } from '@/strategy/record/lateText'
import { openPnlText } from '@/strategy/record/openPnl'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { expectAnswer, isAwaited, wasSentSince } from '@/strategy/record/urgentCalls'
import { followClosing } from './followClosing'
import { noteMissedDeed } from './missedDeeds'
import { confirmDeletion, confirmMove, tellWhatStaysOpen } from './openPositions'
import { fetchOwnStanding } from './ownStanding'

async function pause(card: OwnRef): Promise<void> {
  const { id } = card
  const { counts } = expectAnswer(card, 'pause')
  const named = nameIfLate(card.title)
  const failure = await reachStatus(id, 'paused', () => strategyApi.pause(id)).then(
    () => null,
    (error: unknown) => ({ error }),
  )
  if (!counts(failure?.error)) return
  if (!failure) return tellPaused(card, named)
  toast(named(untoldFailure(failure.error, 'strategy_index_pages_text93')))
  noteMissedDeed(failure.error, 'weex', 'pause', card)
  tellStrategyChange({ id })
  const undone = undoneText({ what: 'strategy_index_pages_text15' })
  followLost(card, 'pause', failure.error, () => findStatus(id, 'paused'), tellPaused, undone)
}

function tellPaused(card: OwnRef, named: Naming): void {
  toast(named('strategy_index_pages_text58'))
  tellStrategyChange({ id: card.id, status: 'paused' })
  void tellWhatIsLeft(card)
}

/** Names the strategy in a message that comes late. */
type Naming = ReturnType<typeof nameIfLate>

/**
 * If nobody knows what has come of something urgent, the user is told once the line is back, unless he has sent it again
 * by then.
 */
function followLost<Found>(
  strategy: OwnRef,
  deed: UrgentDeed,
  failure: unknown,
  find: () => Promise<Found | null>,
  tell: (strategy: OwnRef, named: Naming, found: Found) => unknown,
  undone: string,
): void {
  if (!(failure instanceof UnansweredError) || failure.isTold) return
  const since = steadyNow()
  const named = (text: string) => lateText(strategy.title, text)
  const follow = async () => {
    const found = await findLater(find)
    if (wasSentSince(strategy, deed, since)) return
    if (found === null) toast(named(undone), { duration: 4000 })
    else await tell(strategy, named, found)
  }
  // If nobody knows even then, he has been told where to look.
  follow().catch(() => undefined)
}

/** After a pause, users must not lose sight of what it still holds. */
export const tellWhatIsLeft = (strategy: OwnRef) =>
  tellWhatStaysOpen({
    ...holderOf(strategy),
    fetchStanding: () => fetchOwnStanding(strategy.id, { withExits: true }),
  })

/** Before an edit with another coin, for the same reason. */
export const mayChangeCoin = (strategy: OwnRef, pair: string) => confirmMove(holderOf(strategy), { pair })

type OwnRef = Pick<StrategyCard, 'id' | 'title'>

const holderOf = (card: OwnRef) => ({
  title: card.title,
  fetchStanding: () => fetchOwnStanding(card.id),
  close: (isAgreed: boolean) => whileBusy(card, () => close(card, isAgreed), 'close'),
})

async function remove(card: StrategyCard): Promise<void> {
  const { id, title, runtime } = card
  if (runtime.status === 'active') return tellThatItRuns()
  const ask = () =>
    confirm({
      title: 'strategy_index_pages_text100',
      content: $tr('strategy_index_pages_text101', { title }),
      confirmText: 'common.delete',
      danger: true,
    })
  if (!(await confirmDeletion(holderOf(card), ask))) return

  // It may have been started on another phone since its card was loaded.
  const status = await fetchRunStatus(id).catch((error: unknown) =>
    showFailure(error, 'strategy_index_pages_text102'),
  )
  if (status === 'active') {
    tellStrategyChange({ id, status })
    await tellThatItRuns()
  } else if (status === 'deleted') toast('index_assistant_pages_text74')
  else if (status !== undefined) {
    const named = nameIfLate(title)
    try {
      await changeForSure(id, 'deleted', () => strategyApi.remove(id))
      toast(named('index_assistant_pages_text74'))
    } catch (error) {
      toast(named(untoldFailure(error, 'strategy_index_pages_text102')))
    }
  }
}

function agreesToClose(id: string): Promise<boolean> {
  const now = openPnlText(lastPnl(id))
  // It may work all the same: the service decides.
  const { lacksAccount } = useWeexConnection()
  const outcome = lacksAccount ? 'strategy_open_no_account' : 'strategy_close_positions_confirm_msg'
  return confirm({
    title: 'strategy_close_positions_confirm_title',
    content: [now, $tr(outcome)].filter(Boolean).join('\n'),
    confirmText: 'strategy_close_positions_confirm_button',
    danger: true,
  })
}

/** Closes everything that the strategy holds, which also pauses it. With `isAgreed`, the user has just said yes. */
async function close(strategy: OwnRef, isAgreed = false): Promise<void> {
  const { id } = strategy
  // So has who taps again because no answer has come.
  if (!isAgreed && !isAwaited(strategy, 'close') && !(await agreesToClose(id))) return
  const { isSettled, counts } = expectAnswer(strategy, 'close')
  const named = nameIfLate(strategy.title)
  const result = await closeForSure(id, isSettled).catch((error: unknown) => ({ error }))
  const failure = 'error' in result ? result.error : undefined
  if (!counts(failure)) return
  if (!('error' in result)) return tellClosed(strategy, named, result)
  noteMissedDeed(failure, 'weex', 'close', strategy)
  toast(named(untoldFailure(failure, 'strategy_close_positions_fail')))
  tellStrategyChange({ id })
  followLost(
    strategy,
    'close',
    failure,
    () => findIfEmpty(id),
    tellClosed,
    'strategy_close_positions_pending',
  )
}

async function tellClosed(strategy: OwnRef, named: Naming, { closed, isPaused }: Closing): Promise<void> {
  const { id } = strategy
  tellStrategyChange(isPaused ? { id, status: 'paused' } : { id })
  if (closed) void followClosing(strategy)
  if (!isPaused && (await fetchRunStatus(id).catch(() => 'active')) === 'active')
    await offerPause(strategy, `strategy_close_positions_${closed ? 'still_running' : 'none_running'}`)
  else if (closed) toast(named('strategy_close_positions_success'), { icon: 'success' })
  else toast(named('strategy_close_positions_none'))
}

/** The user has been told that it would be paused, but it goes on: the service has found nothing to close, for example. */
export async function offerPause(strategy: OwnRef, content: string): Promise<void> {
  const agreed = await confirm({
    title: 'assessment_question_pages_text10',
    content,
    confirmText: 'strategy_index_pages_text15',
    cancelText: 'strategy_close_positions_keep_running',
  })
  if (agreed) await whileBusy(strategy, () => pause(strategy), 'pause')
}

interface Closing {
  /** Whether there was something to close. */
  closed: boolean
  isPaused: boolean
}

/** `isSettled` says whether another call has done it meanwhile: then there is nothing to find out. */
async function closeForSure(id: string, isSettled: () => boolean): Promise<Closing> {
  const send = async () => readClosing(await strategyApi.closePositions(id))
  const find = async (hangs = false) =>
    isSettled() ? { closed: false, isPaused: false } : findClosed(id, hangs)
  try {
    return await sendForSure({ what: 'strategy_close_positions_button' }, send, find)
  } catch (error) {
    // It is also refused if an earlier tap or another phone has left nothing to close.
    const found = isRefusal(error) && (await find().catch(() => null))
    if (!found) throw error
    return found
  }
}

/** A reply that doesn't say what was done is looked up like a lost one. */
function readClosing(reply: unknown): Closing {
  const field = fieldsOf(unwrapData(reply))
  const closed = field.value('closed')
  if (typeof closed !== 'boolean') throw new CallError()
  return { closed, isPaused: field.flag('paused') }
}

/**
 * Once the strategy's books show that nothing is open any more. Until then nobody knows: the exchange may still be
 * closing.
 */
async function findClosed(id: string, hangs: boolean): Promise<Closing | null> {
  const closing = await findIfEmpty(id)
  if (!closing) throw new Error('still open')
  // It may be about to pause it.
  return hangs && !closing.isPaused ? null : closing
}

/** Null if something is open: the exchange may still be closing it, or have heard nothing of it. */
async function findIfEmpty(id: string): Promise<Closing | null> {
  const { positions, runs } = await fetchOwnStanding(id)
  if (!positions) throw new Error('nobody knows')
  return positions.length ? null : { closed: false, isPaused: !runs }
}

async function tellThatItRuns(): Promise<void> {
  const content = 'strategy_index_pages_text99'
  await confirm({ title: 'assessment_question_pages_text10', content, showCancel: false })
}

/** What changes one of the user's own strategies without an editor, from its card and from its page. */
export const ownStrategy = { pause, delete: remove, close }
