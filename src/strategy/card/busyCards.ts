import { shallowReactive } from 'vue'
import { toast } from '@/platform/dialogs'
import { belongsToUser } from '@/session/userState'
import type { StrategyCard } from './card'

/** What takes some time to do with a strategy. */
export type Deed = 'start' | 'pause' | 'close' | 'delete' | 'edit' | 'backtest'

interface Mark {
  deed: Deed
}

/** What is being done with strategies, wherever their cards stand. */
const busy = shallowReactive(new Map<string, readonly Mark[]>())
belongsToUser(() => busy.clear())

type MarkedCard = Pick<StrategyCard, 'id' | '_syntheticDraft'>

/** A draft of the AI is known before it has an id. */
export const keyOfCard = ({ id, _syntheticDraft: draft }: MarkedCard) => draft?.aiCacheKey || id

const marksOn = (key: string) => busy.get(key) ?? []

function release(key: string, isOver: (mark: Mark) => boolean): void {
  const left = marksOn(key).filter((mark) => !isOver(mark))
  if (left.length) busy.set(key, left)
  else busy.delete(key)
}

/** Any of these is being done, or without any named, anything at all. */
export function isBusy(card: MarkedCard, ...deeds: Deed[]): boolean {
  const current = marksOn(keyOfCard(card))
  return deeds.length ? current.some(({ deed }) => deeds.includes(deed)) : current.length > 0
}

/** These save the user's money: they wait only for a start, and nothing waits for them but themselves. */
const isUrgent = (deed: Deed) => deed === 'pause' || deed === 'close'

const mustWait = (card: MarkedCard, deed: Deed) =>
  isUrgent(deed) ? isBusy(card, 'start', deed) : isBusy(card, 'start', 'delete', 'edit', 'backtest')

/** After so long, in ms, a pause that hangs can be sent again: see `expectAnswer`. */
const PAUSE_PATIENCE = 5000

/** Marks the card for the whole of some work; until then another tap on it does nothing. */
export async function whileBusy(
  card: MarkedCard,
  work: () => Promise<unknown>,
  deed: Deed = 'start',
): Promise<void> {
  if (mustWait(card, deed)) return
  const key = keyOfCard(card)
  const mark = { deed }
  busy.set(key, [...marksOn(key), mark])
  const end = () => release(key, (other) => other === mark)
  if (deed === 'pause') {
    setTimeout(() => {
      if (!marksOn(key).includes(mark)) return
      end()
      toast('strategy_pause_hangs')
    }, PAUSE_PATIENCE)
  }
  try {
    await work()
  } finally {
    end()
  }
}

/** Pauses whose answer isn't there yet. */
const rounds = new Map<string, { open: number }>()

/**
 * To be taken before a pause is sent, and asked once it has ended: whether that is to be told. The first answer counts,
 * and later ones say nothing. A call that has ended without an answer counts only where no other is under way.
 */
export function expectAnswer(card: MarkedCard): (isAnswer: boolean) => boolean {
  const key = keyOfCard(card)
  const round = rounds.get(key) ?? { open: 0 }
  rounds.set(key, round)
  round.open += 1
  return (isAnswer) => {
    round.open -= 1
    const counts = rounds.get(key) === round && (isAnswer || round.open === 0)
    if (counts) {
      rounds.delete(key)
      // Nothing waits for the others.
      release(key, ({ deed }) => deed === 'pause')
    }
    return counts
  }
}
