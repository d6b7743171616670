import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { storage } from '@/platform/storage'
import {
  buildAiCacheKey,
  getAiCacheRunStatus,
  isAiCacheEntryUsed,
  keepAiRecommendations,
  readAiRecommendedCache,
} from './aiCache'
import { markAiRecommendationUsed } from './usedRecommendations'

const NOW = Date.UTC(2027, 0, 1)
const DAY = 86_400_000

beforeEach(() => {
  emptyUserState()
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] })
})
afterEach(() => vi.useRealTimers())

test.each([
  [{ name: 'abc' }, 0, 'ai-generated:i9ertu'],
  [{}, 0, 'ai-generated:ad2m4g'],
  [{ strategyId: '0' }, 1, 'ai-generated:xwb835'],
  [{ strategy_id: 42, name: 'abc' }, 3, 'strategy:42'],
  [{ aiCacheKey: ' kept ', strategyId: 42 }, 0, 'kept'],
])('%j at place %i is known as %s', (strategy, index, key) =>
  expect(buildAiCacheKey(strategy, index)).toBe(key),
)

test('recommendations last a day, and leave with their user', () => {
  keepAiRecommendations([{ name: 'abc' }])
  vi.setSystemTime(NOW + DAY)
  expect(readAiRecommendedCache()?.strategies).toEqual([{ name: 'abc', aiCacheKey: 'ai-generated:i9ertu' }])
  vi.setSystemTime(NOW + DAY + 1)
  expect(readAiRecommendedCache()).toBeNull()

  keepAiRecommendations([{ name: 'abc' }])
  emptyUserState()
  expect(readAiRecommendedCache()).toBeNull()
})

test.each([['no JSON'], [{ strategies: [] }], [{ strategies: 'none' }], [[]]])('%j holds none', (stored) => {
  storage.set('ai_recommended_strategies', stored)
  expect(readAiRecommendedCache()).toBeNull()
})

test('a used recommendation remembers its strategy, and lasts no longer for that', () => {
  keepAiRecommendations([{ name: 'abc' }, { name: 'other', runtime: { pid: 3 } }])
  vi.setSystemTime(NOW + 5000)
  const other = readAiRecommendedCache()!.strategies[1]!
  expect(markAiRecommendationUsed({ name: 'unknown' }, '900')).toBe(false)
  expect(markAiRecommendationUsed(other, '812', 'paused')).toBe(true)

  const cache = readAiRecommendedCache()!
  expect(cache.timestamp).toBe(NOW)
  expect(cache.strategies.map(isAiCacheEntryUsed)).toEqual([false, true])
  expect(cache.strategies[1]).toMatchObject({
    aiCacheKey: other.aiCacheKey,
    usedStrategyId: '812',
    runStatus: 'paused',
    usedAt: NOW + 5000,
    runtime: { pid: 3, status: 'paused' },
  })
})

test.each([
  [{ runtime: { status: ' Paused ' } }, 'paused'],
  [{ runStatus: 'RUNNING', userRunStatus: 'active' }, ''],
  [{}, ''],
])('%j runs as "%s"', (strategy, status) => expect(getAiCacheRunStatus(strategy)).toBe(status))
