import { $tr } from '@/locale'
import { useLoaded } from '@/ui/useLoaded'
import { usePoll } from '@/ui/usePoll'
import {
  accountName,
  authorizationOf,
  bitgetAccounts,
  bitgetAuthorizations,
  useBitgetAccounts,
} from './accounts'
import type { BitgetAccount } from './account'
import { authorizationText, endsSoon, isAuthorizationUsable } from './authorization'
import { renewAuthorization } from './renewAuthorization'
import { goToBinding } from './tabs'

/** Why strategies can neither trade nor close on an account. */
type Obstacle = 'ended' | 'inactive' | 'unbound'

/** Null if there is none, or if it isn't known. */
export function obstacleOn(credentialId: string): Obstacle | null {
  const accounts = bitgetAccounts.answer.value
  if (!accounts || !credentialId) return null
  const account = accounts.find((it) => it.credentialId === credentialId)
  if (!account) return 'unbound'
  if (!account.isActive) return 'inactive'
  // The service may leave out an authorisation that has ended.
  const isKnown = bitgetAuthorizations.answer.value !== null
  return isKnown && !isAuthorizationUsable(authorizationOf(credentialId)) ? 'ended' : null
}

/** For a screen that shows accounts, or strategies on them: loads everything that `obstacleOn` needs. */
export function useObstacles(when?: () => boolean) {
  useLoaded(bitgetAccounts.get, { when })
  const authorizations = useLoaded(bitgetAuthorizations.get, { when })
  usePoll(() => authorizations.reload({ force: false, silent: true }), { every: 60_000, when })
  return authorizations
}

interface Remedy {
  /** The text for the user. */
  text: string
  /** What the app can do about it, if anything. */
  action?: string
  act?: (credentialId: string) => unknown
}

const REMEDIES: Record<Obstacle, Remedy> = {
  ended: { text: 'bg_stopped_ended', action: 'mine_index_pages_bitgetReauthorize', act: renewAuthorization },
  inactive: { text: 'bg_stopped_inactive', action: 'mine_index_pages_bitgetRebind', act: goToBinding },
  unbound: { text: 'bg_stopped_unbound', action: 'mine_index_pages_bitgetBindAction', act: goToBinding },
}
/** Another key is another account, and strategies don't move there by themselves. */
const MOVES: Partial<Record<Obstacle, Remedy>> = {
  inactive: { text: 'bg_stopped_inactive_move' },
  unbound: { text: 'bg_stopped_unbound_move' },
}

const ENDING: Remedy = {
  text: 'bg_ending',
  action: 'mine_index_pages_bitgetRefreshAuth',
  act: renewAuthorization,
}

function describe(credentialId: string, { text, action, act }: Remedy) {
  const account = bitgetAccounts.answer.value?.find((it) => it.credentialId === credentialId)
  const authorization = authorizationOf(credentialId)
  return {
    credentialId,
    text: $tr(text, {
      account: account ? accountName(account) : '',
      left: authorization ? authorizationText(authorization) : '',
    }),
    action,
    act: () => act?.(credentialId),
  }
}

/** The text about an obstacle, and what the user can do about it. `moves`: strategies are running there. */
export function remedyFor(credentialId: string, { moves = true } = {}) {
  const obstacle = obstacleOn(credentialId)
  const move = obstacle && moves && useBitgetAccounts().isBound && MOVES[obstacle]
  return obstacle && describe(credentialId, move || REMEDIES[obstacle])
}

const isEnding = (credentialId: string) =>
  bitgetAccounts.answer.value !== null && endsSoon(authorizationOf(credentialId))

/** The same, also about an obstacle that is to come within a day. */
export const noticeAbout = (credentialId: string) =>
  remedyFor(credentialId) ?? (isEnding(credentialId) ? describe(credentialId, ENDING) : null)

/** For a choice of accounts: "Main · Can't trade". */
export function accountChoiceText(account: Pick<BitgetAccount, 'label' | 'credentialId'>): string {
  const { credentialId } = account
  const state = obstacleOn(credentialId)
    ? 'trading_impossible'
    : isEnding(credentialId)
      ? 'bg_ending_soon'
      : ''
  return [accountName(account), $tr(state)].filter(Boolean).join(' · ')
}
