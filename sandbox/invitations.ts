import { DEMO_ID, invitedBy } from './accounts.ts'
import type { Call } from './call.ts'
import { hasTraded, ownStrategies } from './strategies/own.ts'
import { exchangeAccounts } from './strategies/wallet.ts'
import { isSurveyDone } from './surveys.ts'
import type { World } from './world.ts'

/** Friends whom the demo user had invited before this world began. */
const EARLIER = { invited: 2, valid: 1 }

/** The friend is assessed, has connected an account and has closed a first trade. */
const isValid = (world: World, userId: string) =>
  isSurveyDone(world, userId) &&
  exchangeAccounts(world).has(userId) &&
  hasTraded(ownStrategies(world, userId))

/** How many friends the caller has invited, and how many of them count. */
export function friendsOf({ world, user }: Call) {
  const friends = invitedBy(world, user.id)
  const earlier = user.id === DEMO_ID ? EARLIER : { invited: 0, valid: 0 }
  return {
    invited: earlier.invited + friends.length,
    valid: earlier.valid + friends.filter((friend) => isValid(world, friend.id)).length,
  }
}
