import { findLater } from '@/api/findLater'
import { undoneText } from '@/api/sendForSure'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { belongsToUser } from '@/session/userState'
import { keyOfCard } from '@/strategy/record/busyCards'
import type { StrategyCard } from '@/strategy/record/card'
import { tellStrategyChange } from '@/strategy/record/strategyChanges'
import { START } from './startForSure'
import type { ReadyStart } from './startStrategy'

/** By card, the starts of which nobody knows what has come. */
const lost = new Map<string, ReadyStart>()
belongsToUser(() => lost.clear())

/** As soon as anybody knows what has come of a start, the user is told, and all screens ask again. */
export async function followLost(card: StrategyCard, start: ReadyStart): Promise<void> {
  const key = keyOfCard(card)
  lost.set(key, start)
  const run = await findLater(start.find).catch(() => undefined)
  if (lost.get(key) !== start) return
  lost.delete(key)
  const { strategyId: id, strategyName: title } = start
  if (run) toast($tr('strategy_start_late', { title }))
  else if (run === null) toast(undoneText(START))
  tellStrategyChange(run ? { id: id || run.strategy_id, status: 'active' } : { id })
}

/** The user starts it again, which asks first what has come of the last time. */
export const leaveLost = (card: StrategyCard) => lost.delete(keyOfCard(card))
