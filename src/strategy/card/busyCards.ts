import { shallowReactive } from 'vue'
import { belongsToUser } from '@/session/userState'
import type { StrategyCard } from './card'

/** What takes some time to do with a strategy. */
export type Deed = 'start' | 'pause' | 'close' | 'delete' | 'edit' | 'backtest'

/** What is being done with strategies, wherever their cards stand. */
const busy = shallowReactive(new Map<string, readonly Deed[]>())
belongsToUser(() => busy.clear())

type MarkedCard = Pick<StrategyCard, 'id' | '_syntheticDraft'>

/** A draft of the AI is known before it has an id. */
export const keyOfCard = ({ id, _syntheticDraft: draft }: MarkedCard) => draft?.aiCacheKey || id

const deedsOn = (key: string) => busy.get(key) ?? []

/** Any of these is being done, or without any named, anything at all. */
export function isBusy(card: MarkedCard, ...deeds: Deed[]): boolean {
  const current = deedsOn(keyOfCard(card))
  return deeds.length ? deeds.some((deed) => current.includes(deed)) : current.length > 0
}

/** These save the user's money: they wait only for a start, and for an earlier tap on the same button. */
const isUrgent = (deed: Deed) => deed === 'pause' || deed === 'close'

/** Marks the card for the whole of some work; until then another tap on it does nothing. */
export async function whileBusy(
  card: MarkedCard,
  work: () => Promise<unknown>,
  deed: Deed = 'start',
): Promise<void> {
  if (isUrgent(deed) ? isBusy(card, 'start', deed) : isBusy(card)) return
  const key = keyOfCard(card)
  busy.set(key, [...deedsOn(key), deed])
  try {
    await work()
  } finally {
    const left = deedsOn(key).filter((other) => other !== deed)
    if (left.length) busy.set(key, left)
    else busy.delete(key)
  }
}
