import { isByUser } from '@/strategy/access/accessCode'
import { belongsToUser } from '@/session/userState'
import type { StrategyCard } from '@/strategy/card/card'
import { isUserSharedStrategy } from '@/strategy/card/cardState'

/** The platform doesn't vouch for it: it starts only for who has ticked that he bears its risk. */
export const isSharedByOther = (card: StrategyCard) => isUserSharedStrategy(card) && !isByUser(card)

/** Never part of an address: a link must not tick for the user. */
let accepted = ''
belongsToUser(() => (accepted = ''))

/** The tick of a confirmation goes along to the page where the start is set up by hand. */
export const passOnSharedRisk = (strategyId: string) => void (accepted = strategyId)

/** Whether the user comes with the tick for this strategy; it counts for one start. */
export function takeSharedRisk(strategyId: string): boolean {
  const isAccepted = accepted !== '' && accepted === strategyId
  accepted = ''
  return isAccepted
}
