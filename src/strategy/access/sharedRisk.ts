import { belongsToUser } from '@/session/userState'
import { isByUser } from '@/strategy/record/accessCode'
import type { StrategyCard } from '@/strategy/record/card'
import { isUserSharedStrategy } from '@/strategy/record/cardState'

/** The platform doesn't vouch for it: it starts only for users who have ticked that they accept its risk. */
export const isSharedByOther = (card: StrategyCard) => isUserSharedStrategy(card) && !isByUser(card)

/** Never part of an address: a link must not tick the box for the user. */
let accepted = ''
belongsToUser(() => (accepted = ''))

/** When a start is set up by hand, the tick from the confirmation goes along. */
export const passOnSharedRisk = (strategyId: string) => void (accepted = strategyId)

/** Whether the user has already ticked the box for this strategy. It counts for one start. */
export function takeSharedRisk(strategyId: string): boolean {
  const isAccepted = accepted !== '' && accepted === strategyId
  accepted = ''
  return isAccepted
}
