import { shallowReactive } from 'vue'
import { steadyNow } from '@/platform/steadyClock'
import { belongsToUser } from '@/session/userState'
import { PATIENCE } from '@/ui/useIsSlow'
import type { StrategyCard } from './card'

/** Things that users do with a strategy and that take some time. */
export type Deed = 'start' | 'pause' | 'close' | 'delete' | 'edit' | 'backtest'

interface Mark {
  deed: Deed
  /** Once it takes long, what the card holds can be closed; with 0, at once. */
  since: number
  /** Calls off what hasn't been sent yet, because the user closes everything. */
  giveWay?: () => void
}

/** What is being done with which strategy, wherever its card shows. */
const busy = shallowReactive(new Map<string, readonly Mark[]>())
belongsToUser(() => busy.clear())

export type MarkedCard = Pick<StrategyCard, 'id' | '_syntheticDraft'>

/** A draft by the AI is recognised before it has an id. */
export const keyOfCard = ({ id, _syntheticDraft: draft }: MarkedCard) => draft?.aiCacheKey || id

const marksOn = (key: string) => busy.get(key) ?? []

function release(key: string, isOver: (mark: Mark) => boolean): void {
  const left = marksOn(key).filter((mark) => !isOver(mark))
  if (left.length) busy.set(key, left)
  else busy.delete(key)
}

/** Whether any of these is being done. Without any named, whether anything is. */
export function isBusy(card: MarkedCard, ...deeds: Deed[]): boolean {
  const current = marksOn(keyOfCard(card))
  return deeds.length ? current.some(({ deed }) => deeds.includes(deed)) : current.length > 0
}

export type UrgentDeed = 'pause' | 'close'

/** These protect the user's money. They wait only for a start, and nothing waits for them except the same again. */
export const isUrgent = (deed: Deed): deed is UrgentDeed => deed === 'pause' || deed === 'close'

function mustWait(card: MarkedCard, deed: Deed): boolean {
  if (!isUrgent(deed)) return isBusy(card, 'start', 'delete', 'edit', 'backtest')
  return isBusy(card, deed) || (isBusy(card, 'start') && !(deed === 'close' && isStartSlow(card)))
}

/** Nobody waits for long to get out of a position. */
const isStartSlow = (card: MarkedCard) =>
  marksOn(keyOfCard(card)).every(({ deed, since }) => deed !== 'start' || steadyNow() - since >= PATIENCE)

export type MarkOptions = Partial<Pick<Mark, 'since' | 'giveWay'>>

/**
 * Marks the card while some work is being done, and gives its result. Until it ends, another tap on it does nothing, and
 * gives undefined.
 */
export async function whileBusy<Result>(
  card: MarkedCard,
  work: () => Promise<Result>,
  deed: Deed = 'start',
  { since = steadyNow(), giveWay }: MarkOptions = {},
): Promise<Result | undefined> {
  if (mustWait(card, deed)) return undefined
  const key = keyOfCard(card)
  if (deed === 'close') for (const mark of marksOn(key)) mark.giveWay?.()
  const mark: Mark = { deed, since, giveWay }
  busy.set(key, [...marksOn(key), mark])
  try {
    return await work()
  } finally {
    release(key, (other) => other === mark)
  }
}

/** Lets the user do something again, although it hasn't ended: see `expectAnswer`. */
export const free = (card: MarkedCard, deed: UrgentDeed) =>
  release(keyOfCard(card), (mark) => mark.deed === deed)
