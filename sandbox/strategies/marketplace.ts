import type { Call, Text } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { worldState } from '../world.ts'
import { SHARED_SAMPLE_ID, type OwnStrategy } from './own.ts'

/** Opens every shared strategy of the sample users; codes count as they are typed. */
export const SAMPLE_CODE = 'Harbour7'

export const ACCESS = ['private', 'public_free', 'public_invite']

/** A review takes some seconds here, not days. */
const REVIEW_TAKES = 10

export interface AccessCode {
  id: string
  strategyId: string
  code: string
  label: string
  maxUses: number
  expiresAt: number
  revoked: boolean
}

export interface Grant {
  id: string
  strategyId: string
  codeId: string
  userId: string
  nickname: Text
  grantedAt: number
  revoked: boolean
}

interface Marketplace {
  /** By strategy: who may use it, and when that was asked for. */
  listings: Map<string, { access: string; since: number }>
  codes: AccessCode[]
  grants: Grant[]
  lastId: number
}

/** The demo user has shared one strategy, and two people came with its code. */
export const marketplace = worldState<Marketplace>(() => {
  const now = nowSeconds()
  const strategyId = SHARED_SAMPLE_ID
  const grant = { strategyId, codeId: '801', revoked: false }
  return {
    listings: new Map([[strategyId, { access: 'public_invite', since: now - 20 * DAY }]]),
    codes: [
      {
        id: '801',
        strategyId,
        code: 'WKND2H7K',
        label: '朋友',
        maxUses: 10,
        expiresAt: now + 12 * DAY,
        revoked: false,
      },
    ],
    grants: [
      { ...grant, id: '901', userId: '20002', nickname: ['阿泽', 'Azel'], grantedAt: now - 9 * DAY },
      { ...grant, id: '902', userId: '20004', nickname: ['Mika', 'Mika'], grantedAt: now - 3 * DAY },
    ],
    lastId: 1000,
  }
})

/** How a strategy stands in the marketplace, as its record tells it. */
export function marketplaceOf(call: Call, strategy: OwnStrategy) {
  const listing = marketplace(call.world).listings.get(strategy.id)
  if (!listing || listing.access === 'private')
    return { marketplace_access: 'private', marketplace_status: '' }
  const reviewed = nowSeconds() - listing.since >= REVIEW_TAKES
  return { marketplace_access: listing.access, marketplace_status: reviewed ? 'published' : 'pending' }
}

export const hasGrant = (call: Call, strategyId: string) =>
  marketplace(call.world).grants.some(
    (grant) => grant.strategyId === strategyId && grant.userId === call.user.id && !grant.revoked,
  )

export function addGrant(call: Call, strategyId: string, codeId: string) {
  const state = marketplace(call.world)
  const { id: userId, nickname } = call.user
  const name: Text = [nickname, nickname]
  const id = String((state.lastId += 1))
  state.grants.push({
    id,
    strategyId,
    codeId,
    userId,
    nickname: name,
    grantedAt: nowSeconds(),
    revoked: false,
  })
}
