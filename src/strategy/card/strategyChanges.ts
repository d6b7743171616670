import { sharedChanges } from '@/session/sharedChanges'
import { belongsToUser } from '@/session/userState'
import { noteRunStatus } from '@/strategy/ai/madeStrategies'
import type { StrategyCard } from './card'
import { runStatusText, type RunStatus } from './runStatus'

/** What a tap has made of a strategy. Without a status the service knows more than the app. */
export interface StrategyChange {
  id: string
  status?: RunStatus | 'deleted'
}

const changes = sharedChanges<StrategyChange>()
export const followStrategyChanges = changes.follow
export const reloadOnChange = changes.reload

let told: readonly StrategyChange[] = []
belongsToUser(() => (told = []))

export function tellStrategyChange(change: StrategyChange): void {
  const { id, status } = change
  if (status) noteRunStatus(id, status)
  told = [...told, change]
  changes.tell(change)
}

export const withRunStatus = (card: StrategyCard, status: RunStatus): StrategyCard => ({
  ...card,
  userRunStatus: status,
  runtime: { ...card.runtime, status, status_label: runStatusText(status) },
})

/**
 * To be taken before cards are asked for, and given the answer: what was told meanwhile, such as a pause, is newer than
 * that.
 */
export function expectCards(): (cards: StrategyCard[]) => StrategyCard[] {
  const known = told
  return (cards) => told.slice(known.length).reduce(withChange, cards)
}

function withChange(cards: StrategyCard[], { id, status }: StrategyChange): StrategyCard[] {
  if (!status) return cards
  if (status === 'deleted') return cards.filter((card) => card.id !== id)
  return cards.map((card) => (card.id === id ? withRunStatus(card, status) : card))
}
