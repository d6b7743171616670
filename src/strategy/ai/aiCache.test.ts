/*
 * Pins down the keys by which recommendations are known, and how long the stored ones last. Time
 * is moved by hand, and every test starts without user state.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { storage } from '@/platform/storage'
import { buildAiCacheKey, keepAiRecommendations, readAiRecommendedCache } from './aiCache'

const NOW = Date.UTC(2027, 0, 1)
const DAY = 86_400_000

beforeEach(() => {
  emptyUserState()
  // Only the date is faked; real timers keep running.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] })
})
afterEach(() => vi.useRealTimers())

// For the empty strategy, six empty texts and an empty position are joined into six bars, whose
// hash 626618752 is ad2m4g in base 36. Changing the fields, their order or the hash would change
// such keys.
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
  // The limit is strict: at exactly one day the cache still counts, one millisecond later it is
  // removed.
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
