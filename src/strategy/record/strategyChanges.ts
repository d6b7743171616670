import { currentToken } from '@/api/session'
import { sharedChanges } from '@/session/sharedChanges'
import { noteStrategyDeed } from '@/session/strategyDeeds'
import { belongsToUser } from '@/session/userState'
import { normalizeStrategyCard, type StrategyCard } from './card'
import { noteDeletion } from './deletions'
import { noteRunStatus } from './madeStrategies'
import { runStatusText, type RunStatus } from './runStatus'
import { forgetStrategy, noteSeen, seenSettings } from './seenSettings'

/** The result of a tap. Without a status, only the service knows how the strategy is doing now. */
export interface StrategyChange {
  id: string
  status?: RunStatus | 'deleted'
  /** The settings that the user has just saved here, under the service's names. */
  saved?: object
  /** Another phone or the plaza has deleted it, so the user doesn't know yet. */
  elsewhere?: true
}

const changes = sharedChanges<StrategyChange>()
export const followStrategyChanges = changes.follow
export const reloadOnChange = changes.reload

/** For a list of strategies that shows nothing else that changes. */
export function dropDeleted(list: { remove(id: string): unknown }): void {
  followStrategyChanges(({ id, status }) => {
    if (status === 'deleted') void list.remove(id)
  })
}

let told: readonly StrategyChange[] = []
belongsToUser(() => (told = []))

export function tellStrategyChange(change: StrategyChange): void {
  const { id, status, saved, elsewhere } = change
  if (saved && seenSettings(id)) noteSeen(id, saved)
  if (status === 'deleted') {
    noteDeletion(id, elsewhere)
    forgetStrategy(id)
  }
  // To visitors, the user's own strategies are missing too.
  if (status && (!elsewhere || currentToken.value)) noteRunStatus(id, status)
  told = [...told, change]
  noteStrategyDeed()
  changes.tell(change)
}

export const withRunStatus = (card: StrategyCard, status: RunStatus): StrategyCard => ({
  ...card,
  userRunStatus: status,
  runtime: { ...card.runtime, status, status_label: runStatusText(status) },
})

/** A card that was loaded before the change. */
export function withChange(card: StrategyCard, { id, status, saved }: StrategyChange): StrategyCard {
  if (card.id !== id) return card
  const { row, category, runtime, userRunStatus, testedLeverage } = card
  const now =
    row && saved
      ? {
          ...card,
          ...normalizeStrategyCard({ ...row, ...saved }, category),
          runtime,
          userRunStatus,
          testedLeverage,
        }
      : card
  return status && status !== 'deleted' ? withRunStatus(now, status) : now
}

/**
 * Call it before asking for cards, and pass the answer to the returned function: anything that was reported in the
 * meantime, such as a pause, is newer.
 */
export function expectCards(): (cards: StrategyCard[]) => StrategyCard[] {
  const known = told
  return (cards) =>
    told.slice(known.length).reduce((now, change) => {
      if (change.status === 'deleted') return now.filter((card) => card.id !== change.id)
      return now.map((card) => withChange(card, change))
    }, cards)
}
