import { shallowReactive } from 'vue'
import { belongsToUser } from '@/account/userState'
import type { StrategyCard } from './card'

/** Strategies that something is being done with, wherever their cards stand. */
const busy = shallowReactive(new Set<string>())
belongsToUser(() => busy.clear())

/** A draft of the AI is known before it has an id. */
export const keyOfCard = ({ id, _syntheticDraft: draft }: StrategyCard) => draft?.aiCacheKey || id

export const isBusy = (card: StrategyCard) => busy.has(keyOfCard(card))

/** Marks the card for the whole of some work; until then another tap on it does nothing. */
export async function whileBusy(card: StrategyCard, work: () => Promise<unknown>): Promise<void> {
  const key = keyOfCard(card)
  if (busy.has(key)) return
  busy.add(key)
  try {
    await work()
  } finally {
    busy.delete(key)
  }
}
