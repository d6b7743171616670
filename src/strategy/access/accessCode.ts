import { shallowReactive } from 'vue'
import { getUserInfo } from '@/session/userInfo'
import { belongsToUser } from '@/session/userState'
import { fieldsOf } from '@/api/fields'
import type { StrategyCard } from '@/strategy/card/card'

export const ACCESS_CODE_LENGTH = 8

export type SharedStrategy = Pick<StrategyCard, 'id' | 'marketplaceAccess' | 'ownerId'>

/** Strategies whose code the user has just entered: no other screen asks for it again. */
const opened = shallowReactive(new Set<string>())
belongsToUser(() => opened.clear())

export const noteAccess = ({ id }: SharedStrategy) => void opened.add(id)

export const isByUser = ({ ownerId }: Pick<SharedStrategy, 'ownerId'>) =>
  Boolean(ownerId) && ownerId === fieldsOf(getUserInfo()).id('id', 'user_id', 'uid')

/** Only people with a code from the author may use it. */
export const isByInvitation = ({ marketplaceAccess = '' }: Pick<SharedStrategy, 'marketplaceAccess'>) =>
  /^(public_invite|invite_only)$/i.test(marketplaceAccess)

/** Whether the user needs to enter a code before using the strategy. */
export const needsAccessCode = (strategy: SharedStrategy) =>
  isByInvitation(strategy) && !isByUser(strategy) && !opened.has(strategy.id)
