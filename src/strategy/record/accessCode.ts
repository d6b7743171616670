import { ref } from 'vue'
import { codeOf, failureSays, ReplyError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { storage } from '@/platform/storage'
import { getUserInfo } from '@/session/userInfo'
import { belongsToUser, storeForUser } from '@/session/userState'
import type { StrategyCard } from './card'

export const ACCESS_CODE_LENGTH = 8

export type SharedStrategy = Pick<StrategyCard, 'id' | 'marketplaceAccess' | 'ownerId'>

const KEY = 'strategy-access'

/** Goes up with every change, so that cards follow it. */
const changes = ref(0)
belongsToUser(() => changes.value++, KEY)

/** The strategies for which the user has redeemed a code: nothing asks for it again, unless the service does. */
function openedIds(): string[] {
  void changes.value
  const kept = storage.get(KEY)
  return Array.isArray(kept) ? kept.map(String) : []
}

function keep(ids: string[]): void {
  storeForUser(KEY, ids)
  changes.value++
}

export const noteAccess = (id: string) => keep([...new Set([...openedIds(), id])])

/** A code expires, and its author can revoke it. */
export function forgetAccess(id: string): void {
  const ids = openedIds()
  if (ids.includes(id)) keep(ids.filter((other) => other !== id))
}

const NO_PERMISSION = [403, 20004]
const WANTS_CODE = /访问码|订阅码|access code/i

/** Whether the service wants a code for the strategy. Some refusals say so only in words. */
export const lacksAccess = (error: unknown): boolean =>
  error instanceof ReplyError &&
  ([error.statusCode, Number(codeOf(error))].some((code) => NO_PERMISSION.includes(code)) ||
    failureSays(error, WANTS_CODE))

export const isByUser = ({ ownerId }: Pick<SharedStrategy, 'ownerId'>) =>
  Boolean(ownerId) && ownerId === fieldsOf(getUserInfo()).id('id', 'user_id', 'uid')

/** Only people with a code from the author may use it. */
export const isByInvitation = ({ marketplaceAccess = '' }: Pick<SharedStrategy, 'marketplaceAccess'>) =>
  /^(public_invite|invite_only)$/i.test(marketplaceAccess)

/** Whether the user needs to enter a code before using the strategy. */
export const needsAccessCode = (strategy: SharedStrategy) =>
  isByInvitation(strategy) && !isByUser(strategy) && !openedIds().includes(strategy.id)

/** What the user's access to a strategy depends on: for his copy of a shared one, that is the original. */
export const accessSource = ({ forkedFrom, ...card }: StrategyCard): SharedStrategy =>
  forkedFrom
    ? {
        id: forkedFrom.strategy_id,
        marketplaceAccess: forkedFrom.marketplace_access,
        ownerId: String(forkedFrom.author_user_id ?? ''),
      }
    : card
