import { buildAiDraftCards } from '@/strategy/ai/aiCard'
import { markAiRecommendedItems } from '@/strategy/ai/recommendedMarks'
import type { StrategyCard } from '@/strategy/card/card'
import { manualRecommendationEnd } from '@/strategy/card/cardState'

/** The AI's recommendations show at most this many of each kind. */
const MOST_PICKS = 3

/**
 * The cards of the recommended pane: first the user's own drafts by the AI, then the AI's picks for the user, then the
 * rest.
 */
export function buildRecommendedList(library: readonly StrategyCard[]): StrategyCard[] {
  const marked = markAiRecommendedItems([...library])
  const picked = new Set(marked.filter((card) => card.isAiRecommended).map((card) => card.title))
  const all = [...buildAiDraftCards().filter((card) => !picked.has(card.title)), ...marked]
  const byAi = (source: StrategyCard['aiRecommendSource']) =>
    all.filter((card) => card.isAiRecommended && card.aiRecommendSource === source).slice(0, MOST_PICKS)
  return orderLibraryItems([
    ...byAi('ai_generated'),
    ...byAi('system'),
    ...all.filter((card) => !card.isAiRecommended),
  ])
}

/** The pick of the week comes first. All others keep the service's order. */
export function orderLibraryItems(cards: readonly StrategyCard[]): StrategyCard[] {
  const pick = cards.find((card) => manualRecommendationEnd(card) !== null)
  return pick ? [pick, ...cards.filter((card) => card !== pick)] : [...cards]
}
