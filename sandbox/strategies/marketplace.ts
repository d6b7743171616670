import { MIKA_ID } from '../accounts.ts'
import type { Call, Text } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { isRunning } from '../trading/runs.ts'
import { worldState } from '../world.ts'
import { namedLibraryStrategy } from './listed.ts'
import { findOwn, ownStrategy, SHARED_SAMPLE_ID, type OwnStrategy } from './own.ts'
import { librarySettings, type Settings } from './settings.ts'

/** Opens every strategy that the sample users share. Codes are case-sensitive. */
export const SAMPLE_CODE = 'Harbour7'

export const ACCESS = ['private', 'public_free', 'public_invite']

/** Here a review takes some seconds, not days. */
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
  /** By strategy: who may use it, and since when. */
  listings: Map<string, { access: string; liveFrom: number }>
  codes: AccessCode[]
  grants: Grant[]
  lastId: number
}

/** The demo user shares one strategy, and two people use its code. */
export const marketplace = worldState<Marketplace>(() => {
  const now = nowSeconds()
  const strategyId = SHARED_SAMPLE_ID
  const grant = { strategyId, codeId: '801', revoked: false }
  return {
    listings: new Map([[strategyId, { access: 'public_invite', liveFrom: now - 20 * DAY }]]),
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
      { ...grant, id: '902', userId: MIKA_ID, nickname: ['Mika', 'Mika'], grantedAt: now - 3 * DAY },
    ],
    lastId: 1000,
  }
})

/** A strategy that runs with its author's own money is listed at once; others are reviewed first. */
export function listStrategy(call: Call, strategy: OwnStrategy, access: string) {
  const liveFrom = nowSeconds() + (isRunning(strategy) ? 0 : REVIEW_TAKES)
  marketplace(call.world).listings.set(strategy.id, { access, liveFrom })
}

/** A strategy's standing in the marketplace, for its record. */
export function marketplaceOf(call: Call, strategy: OwnStrategy) {
  const listing = marketplace(call.world).listings.get(strategy.id)
  if (!listing || listing.access === 'private')
    return { marketplace_access: 'private', marketplace_status: '' }
  const isLive = nowSeconds() >= listing.liveFrom
  // What is open to all, a person looks at.
  const review = listing.access === 'public_free' ? 'reviewing' : 'pending'
  return { marketplace_access: listing.access, marketplace_status: isLive ? 'published' : review }
}

const isPublished = (call: Call, strategy: OwnStrategy) =>
  marketplaceOf(call, strategy).marketplace_status === 'published'

/** What users have published, including the demo user. */
export const publishedStrategies = (call: Call) =>
  [...marketplace(call.world).listings.keys()].flatMap((id) => {
    const strategy = findOwn(call.world, id)
    return strategy && isPublished(call, strategy) ? strategy : []
  })

export const hasGrant = (call: Call, strategyId: string) =>
  marketplace(call.world).grants.some(
    (grant) => grant.strategyId === strategyId && grant.userId === call.visitor?.id && !grant.revoked,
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

/** The strategy that a call names: the caller's own, or one that another user shares with the caller. */
export function visibleStrategy(call: Call): OwnStrategy {
  const found = findOwn(call.world, call.params.id)
  if (!found || found.ownerId === call.visitor?.id || !isPublished(call, found)) return ownStrategy(call)
  const isFree = marketplaceOf(call, found).marketplace_access === 'public_free'
  return isFree || hasGrant(call, found.id) ? found : ownStrategy(call)
}

/** A strategy that a user may copy, from the library or from another user. */
export interface Template {
  id: string
  name: Text
  about: Text
  settings: Settings
  /** Set for a user's strategy: its risk has to be accepted, and it may need a code. */
  access?: string
}

export function findTemplate(call: Call, id: string): Template | undefined {
  const library = namedLibraryStrategy(call, id)
  if (library) return { ...library, settings: librarySettings(library) }
  const found = findOwn(call.world, id)
  if (!found || found.ownerId === call.visitor?.id || !isPublished(call, found)) return undefined
  return { ...found, access: marketplaceOf(call, found).marketplace_access }
}
