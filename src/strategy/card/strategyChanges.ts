import { sharedChanges } from '@/session/sharedChanges'
import { belongsToUser } from '@/session/userState'
import { noteRunStatus } from '@/strategy/ai/madeStrategies'
import type { StrategyCard } from './card'
import { runStatusText, type RunStatus } from './runStatus'

/** The result of a tap. Without a status, only the service knows how the strategy is doing now. */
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
 * Call it before asking for cards, and pass the answer to the returned function: anything that was reported in the
 * meantime, such as a pause, is newer.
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
