import { findLater } from '@/api/findLater'
import { undoneText } from '@/api/sendForSure'
import { currentSession, isPresent } from '@/api/session'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { belongsToUser } from '@/session/userState'
import { offerPause } from '@/strategy/own/ownStrategy'
import { keyOfCard } from '@/strategy/record/busyCards'
import type { StrategyCard } from '@/strategy/record/card'
import { fetchRunStatus } from '@/strategy/record/fetchRunStatus'
import { lateText } from '@/strategy/record/lateText'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { START } from './startForSure'
import type { ReadyStart } from './startStrategy'
import type { StartSuccessSummary } from './startSummary'

/** By card, the starts of which nobody knows what has come. */
const lost = new Map<string, ReadyStart>()
belongsToUser(() => lost.clear())

/**
 * As soon as anybody knows what has come of a start, the user is told, and all screens ask again. `hasClosed` says
 * whether he has closed everything since.
 */
export async function followLost(
  card: StrategyCard,
  start: ReadyStart,
  hasClosed: () => boolean,
): Promise<void> {
  const key = keyOfCard(card)
  lost.set(key, start)
  const run = await findLater(start.find).catch(() => undefined)
  if (lost.get(key) !== start) return
  lost.delete(key)
  const { strategyId: id, strategyName: title } = start
  if (run && hasClosed()) return tellAfterClosing(run)
  if (run) toast($tr('strategy_start_late', { title }))
  else if (run === null && !hasClosed()) toast(lateText(title, undoneText(START)))
  tellStrategyChange(run ? { id: id || run.strategy_id, status: 'active' } : { id })
}

/**
 * A start that hung may get through only after the user has closed everything: then it trades, though he believes that
 * it is over.
 */
export async function tellAfterClosing({
  strategy_id: id,
  strategy_name: title,
}: StartSuccessSummary): Promise<void> {
  const session = currentSession()
  const status = await fetchRunStatus(id).catch(() => 'active')
  if (!isPresent(session)) return
  tellStrategyChange({ id })
  if (status === 'active') await offerPause({ id, title }, $tr('strategy_start_after_close', { title }))
}

/** The user starts it again, which asks first what has come of the last time. */
export const leaveLost = (card: StrategyCard) => lost.delete(keyOfCard(card))
