import { isRefusal } from '@/api/lostAnswer'
import { toast } from '@/platform/dialogs'
import { steadyNow } from '@/platform/steadyClock'
import { belongsToUser } from '@/session/userState'
import { PATIENCE } from '@/ui/useIsSlow'
import { free, keyOfCard, type MarkedCard, type UrgentDeed } from './busyCards'

/** The calls for the same thing, from the first one until it is done or none is left. */
const rounds = new Map<string, { open: number }>()
/** When each was last sent. */
const sentAt = new Map<string, number>()
belongsToUser(() => {
  rounds.clear()
  sentAt.clear()
})

const roundOf = (card: MarkedCard, deed: UrgentDeed) => `${deed} ${keyOfCard(card)}`

/** Whether it was sent and hasn't been answered yet: who taps again has already agreed. */
export const isAwaited = (card: MarkedCard, deed: UrgentDeed): boolean => rounds.has(roundOf(card, deed))

export const wasSentSince = (card: MarkedCard, deed: UrgentDeed, time: number): boolean =>
  (sentAt.get(roundOf(card, deed)) ?? -Infinity) >= time

/**
 * Call it right before something urgent is sent: without an answer within 5 s, the user can send it again. What comes
 * after the first success stays silent.
 */
export function expectAnswer(card: MarkedCard, deed: UrgentDeed) {
  const key = roundOf(card, deed)
  const round = rounds.get(key) ?? { open: 0 }
  rounds.set(key, round)
  round.open += 1
  sentAt.set(key, steadyNow())

  /** Whether another call has done it. */
  const isSettled = () => rounds.get(key) !== round

  const timer = setTimeout(() => {
    if (isSettled()) return
    free(card, deed)
    toast(`strategy_${deed}_hangs`)
  }, PATIENCE)

  /** Call it when that has ended: it says whether to tell the user. A lost answer counts only if no other may come. */
  function counts(failure?: unknown): boolean {
    clearTimeout(timer)
    round.open -= 1
    if (isSettled()) return false
    const isLast = round.open === 0
    if (!failure || isLast) rounds.delete(key)
    const isNews = !failure || isLast || isRefusal(failure)
    // Nothing waits for the other calls.
    if (isNews) free(card, deed)
    return isNews
  }

  return { isSettled, counts }
}
