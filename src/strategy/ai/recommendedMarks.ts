import type { StrategyCard } from '@/strategy/record/card'
import { normalizeAiSource, readAiRecommendedCache, savedStrategyId } from './aiCache'

/** Marks the strategies of the library that the AI has recommended to this user. */
export function markAiRecommendedItems(cards: StrategyCard[]): StrategyCard[] {
  const strategies = readAiRecommendedCache()?.strategies ?? []
  const sources = new Map(strategies.map((it) => [savedStrategyId(it), normalizeAiSource(it.source)]))
  return cards.map((card) => {
    const aiRecommendSource = card.id && sources.get(card.id)
    return card.isAiRecommended || !aiRecommendSource
      ? card
      : { ...card, isAiRecommended: true, aiRecommendSource }
  })
}
