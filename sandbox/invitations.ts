import { DEMO_ID, invitedBy } from './accounts.ts'
import type { Call } from './call.ts'
import { hasTraded, ownStrategies } from './strategies/own.ts'
import { exchangeAccounts } from './strategies/wallet.ts'
import { isSurveyDone } from './surveys.ts'
import type { World } from './world.ts'

/** The demo user had brought friends before this world began. */
const EARLIER = { invited: 2, valid: 1 }

/** Assessed, connected, and through with a first trade. */
const isValid = (world: World, userId: string) =>
  isSurveyDone(world, userId) &&
  exchangeAccounts(world).has(userId) &&
  hasTraded(ownStrategies(world, userId))

/** How many the caller has brought with his code, and how many of them count. */
export function friendsOf({ world, user }: Call) {
  const friends = invitedBy(world, user.id)
  const earlier = user.id === DEMO_ID ? EARLIER : { invited: 0, valid: 0 }
  return {
    invited: earlier.invited + friends.length,
    valid: earlier.valid + friends.filter((friend) => isValid(world, friend.id)).length,
  }
}
