import { fieldsOf, readJson } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { getUserInfo } from '@/session/userInfo'
import type { StrategyCard } from '@/strategy/record/card'

const CONFIRMED_KEY = 'strategy.risk.confirmed.v1'

/** Fields of a profile that identify the user, the preferred one first. */
const USER_KEYS =
  'id user_id uid member_id account_id username job_number email phone mobile openid openId'.split(' ')

export type RiskyStrategy = Pick<StrategyCard, 'id' | 'riskLevel'>

/** Identifies a user's confirmation for one strategy; empty if either is unknown. */
export function riskConfirmKey({ id }: RiskyStrategy): string {
  const user = fieldsOf(getUserInfo()).id(...USER_KEYS)
  return user && id && [user, id].map(encodeURIComponent).join('::')
}

/** Whether the user has to see the risk sheet before this strategy trades with real money. */
export const needsRiskConfirm = (strategy: RiskyStrategy) =>
  strategy.riskLevel !== 'low' && !readConfirmed()[riskConfirmKey(strategy)]

/** From now on, this user no longer sees the sheet for this strategy. */
export function markRiskConfirmed(strategy: RiskyStrategy): void {
  const key = riskConfirmKey(strategy)
  if (key && strategy.riskLevel !== 'low')
    storage.set(CONFIRMED_KEY, { ...readConfirmed(), [key]: Date.now() })
}

function readConfirmed(): Record<string, unknown> {
  const confirmed = readJson(storage.get(CONFIRMED_KEY))
  return isPlainObject(confirmed) ? confirmed : {}
}
