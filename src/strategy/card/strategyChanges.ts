import { onScopeDispose } from 'vue'
import { belongsToUser } from '@/session/userState'
import { noteRunStatus } from '@/strategy/ai/madeStrategies'
import type { StrategyCard } from './card'
import { runStatusText, type RunStatus } from './runStatus'

/** What a tap has made of a strategy. Without a status the service knows more than the app. */
export interface StrategyChange {
  id: string
  status?: RunStatus | 'deleted'
}

const followers = new Set<(change: StrategyChange) => void>()

let told: readonly StrategyChange[] = []
belongsToUser(() => (told = []))

/** For lists: a strategy is started on one screen and shown on others. */
export function followStrategyChanges(follow: (change: StrategyChange) => void): void {
  followers.add(follow)
  onScopeDispose(() => followers.delete(follow))
}

/** What a start, a pause or a close changes is asked for anew. */
export const reloadOnChange = (id: () => string, loaded: { reload(): unknown }) =>
  followStrategyChanges((change) => {
    if (change.id === id() && change.status !== 'deleted') void loaded.reload()
  })

export function tellStrategyChange(change: StrategyChange): void {
  const { id, status } = change
  if (status) noteRunStatus(id, status)
  told = [...told, change]
  for (const follow of followers) follow(change)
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
