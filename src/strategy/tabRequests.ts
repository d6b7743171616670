import { shallowRef } from 'vue'
import { belongsToUser, storeForUser } from '@/session/userState'
import { useExchangeStore, type Venue } from '@/session/venue'
import { switchTab } from '@/platform/pages'
import { storage } from '@/platform/storage'

/**
 * Requests from other screens to the two strategy tabs, which stay alive out of sight. A tab watches for its request,
 * resets it (to '' or null), and then follows it.
 */
export const STRATEGY_CATEGORIES = ['recommend', 'official', 'selected', 'shared', 'mine'] as const
export const MINE_STATUS_FILTERS = ['all', 'draft', 'active', 'paused', 'stopped'] as const

export type StrategyCategory = (typeof STRATEGY_CATEGORIES)[number]
export type MineStatusFilter = (typeof MINE_STATUS_FILTERS)[number]

export const requestedStrategyCategory = shallowRef<StrategyCategory | ''>('')
/** The number distinguishes two requests for the same status. */
export const requestedMineStatus = shallowRef<{ status: MineStatusFilter; nonce: number } | null>(null)
let nonce = 0

belongsToUser(() => {
  requestedStrategyCategory.value = ''
  requestedMineStatus.value = null
})

export function requestStrategyCategory(category: string): void {
  const known = STRATEGY_CATEGORIES.find((name) => name === category)
  if (known) requestedStrategyCategory.value = known
}

export function requestMineStatus(status: string): void {
  const known = MINE_STATUS_FILTERS.find((name) => name === status)
  if (known) requestedMineStatus.value = { status: known, nonce: ++nonce }
}

const NEXT_CATEGORY = 'strategy.activeCategory'

/** For the next time the strategy tab shows, even after a restart. */
export function setActiveStrategyCategory(category: StrategyCategory): void {
  storeForUser(NEXT_CATEGORY, category)
}

/** The category that `setActiveStrategyCategory` has requested. Returns it only once. */
export function takeActiveStrategyCategory(): StrategyCategory | undefined {
  const category = storage.get(NEXT_CATEGORY)
  storage.remove(NEXT_CATEGORY)
  return STRATEGY_CATEGORIES.find((name) => name === category)
}

/** Whether the user was sent to the own strategies, for example after a start. True only once. */
export function takeMineRequest(): boolean {
  const isWanted = storage.get(NEXT_CATEGORY) === 'mine'
  if (isWanted) storage.remove(NEXT_CATEGORY)
  return isWanted
}

/** Also leads there who trades elsewhere, and has followed a link to a strategy. */
export function goToMyStrategies(at: Venue = 'weex'): Promise<boolean> {
  useExchangeStore().chooseVenue(at)
  setActiveStrategyCategory('mine')
  return switchTab('/pages/strategy/personal-strategy')
}

/** Goes to one of the user's strategies, which isn't far down in the list of those with its status. */
export function goToMineWith(status: MineStatusFilter): Promise<boolean> {
  useExchangeStore().chooseVenue('weex')
  requestMineStatus(status)
  return switchTab('/pages/strategy/personal-strategy')
}

/**
 * Goes to a strategy that has just been created. It is at the top of the list, with everything that can be done with
 * it.
 */
export const goToNewStrategy = () => goToMineWith('draft')

export function goToStrategyPlaza(): Promise<boolean> {
  requestStrategyCategory('recommend')
  setActiveStrategyCategory('recommend')
  return switchTab('/pages/strategy/index')
}
