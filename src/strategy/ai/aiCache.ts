import { ref } from 'vue'
import { belongsToUser, storeForUser } from '@/session/userState'
import { fieldsOf, readJson, readNumber } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'

/**
 * The assistant's last recommendations, kept for one day: strategies from the library, and ones that the AI has made
 * up. The service doesn't know the latter until they are started or saved.
 */
export interface AiRecommendedCache {
  readonly [member: string]: unknown
  strategies: AiRecommendedStrategy[]
  /** When it was stored. Without a time, the cache doesn't expire. */
  timestamp?: unknown
}

/** Read it with `fieldsOf`. Its `aiCacheKey` never changes. */
export type AiRecommendedStrategy = Readonly<Record<string, unknown>>

export type AiSource = 'system' | 'ai_generated'

const KEY = 'ai_recommended_strategies'
const DAY = 86_400_000

/** Goes up with every change, so that cards made from the cache follow it. */
const changes = ref(0)
belongsToUser(() => changes.value++, KEY)

export function readAiRecommendedCache(): AiRecommendedCache | null {
  void changes.value
  const cache = readJson(storage.get(KEY))
  if (!isPlainObject(cache) || !Array.isArray(cache.strategies)) return null
  const strategies = cache.strategies.filter(isPlainObject)
  if (!strategies.length) return null
  const since = readNumber(cache.timestamp)
  if (since && since < Date.now() - DAY) {
    storage.remove(KEY)
    return null
  }
  return { ...cache, strategies: withAiCacheKeys(strategies) }
}

export function forgetAiRecommendations(): void {
  storage.remove(KEY)
  changes.value++
}

/** New recommendations replace the previous ones. */
export function keepAiRecommendations(strategies: AiRecommendedStrategy[]): void {
  storeForUser(KEY, { strategies: withAiCacheKeys(strategies), timestamp: Date.now() })
  changes.value++
}

export const withAiCacheKeys = (strategies: AiRecommendedStrategy[]): AiRecommendedStrategy[] =>
  strategies.map((strategy, index) => ({ ...strategy, aiCacheKey: buildAiCacheKey(strategy, index) }))

/** Its own key, or else its id at the service, or else a key made from its texts and its position. */
export function buildAiCacheKey(strategy: object, index = 0): string {
  const field = fieldsOf(strategy)
  const key = field.line('ai_cache_key', 'cache_key')
  if (key) return key
  const id = savedStrategyId(strategy)
  if (id) return `strategy:${id}`
  const texts = ['name', 'symbol', 'timeframe', 'description', 'reason', 'pine_source']
  const source = [...texts.map((name) => field.line(name)), index || ''].join('|')
  return `ai-generated:${textHash(source).toString(36)}`
}

export function textHash(text: string): number {
  let sum = 0
  for (let at = 0; at < text.length; at++) sum = (Math.imul(sum, 31) + text.charCodeAt(at)) | 0
  return Math.abs(sum)
}

/** The library strategy that a recommendation refers to; empty if the AI has made it up. */
export function savedStrategyId(strategy: object): string {
  const id = fieldsOf(strategy).id('strategy_id')
  return id === '0' ? '' : id
}

export const normalizeAiSource = (source: unknown): AiSource =>
  /^\s*(ai_generated|ai|generated)\s*$/i.test(String(source ?? '')) ? 'ai_generated' : 'system'
