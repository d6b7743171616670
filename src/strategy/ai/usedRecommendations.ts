import { fieldsOf } from '@/api/fields'
import type { RunStatus } from '@/strategy/card/runStatus'
import {
  buildAiCacheKey,
  readAiRecommendedCache,
  writeAiRecommendedCache,
  type AiRecommendedStrategy,
} from './aiCache'

/** Notes that a recommendation has become a strategy of the user. False when the cache doesn't hold it. */
export function markAiRecommendationUsed(
  used: object,
  strategyId: string,
  status: RunStatus = 'active',
): boolean {
  const key = buildAiCacheKey(used)
  return changeWhere(
    (strategy) => strategy.aiCacheKey === key,
    (strategy) => ({
      ...strategy,
      ...runStatusOf(strategy, status),
      usedStrategyId: strategyId,
      usedAt: Date.now(),
    }),
  )
}

/** The strategy that a draft has become; empty while it is none. */
export function findMadeStrategy(draft: object): string {
  const key = buildAiCacheKey(draft)
  const strategies = readAiRecommendedCache()?.strategies ?? []
  return madeStrategyId(strategies.find((strategy) => strategy.aiCacheKey === key) ?? draft)
}

/** Notes how a strategy runs that has come of a recommendation. */
export function markAiRunStatus(strategyId: string, status: RunStatus): void {
  changeWhere(
    (strategy) => madeStrategyId(strategy) === strategyId,
    (strategy) => ({ ...strategy, ...runStatusOf(strategy, status) }),
  )
}

const madeStrategyId = (strategy: object) => fieldsOf(strategy).id('used_strategy_id')

const runStatusOf = (strategy: object, status: RunStatus) => ({
  runStatus: status,
  userRunStatus: status,
  runtime: { ...fieldsOf(strategy).record('runtime'), status },
})

/** Whether there was one to change. */
function changeWhere(
  isMeant: (strategy: AiRecommendedStrategy) => boolean,
  change: (strategy: AiRecommendedStrategy) => AiRecommendedStrategy,
): boolean {
  const cache = readAiRecommendedCache()
  if (!cache?.strategies.some(isMeant)) return false
  const strategies = cache.strategies.map((strategy) => (isMeant(strategy) ? change(strategy) : strategy))
  writeAiRecommendedCache({ ...cache, strategies })
  return true
}
