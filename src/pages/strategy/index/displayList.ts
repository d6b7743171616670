import { buildAiDraftCards } from '@/strategy/ai/aiCard'
import { markAiRecommendedItems } from '@/strategy/ai/recommendedMarks'
import type { StrategyCard } from '@/strategy/card/card'
import { manualRecommendationEnd } from '@/strategy/card/cardState'

/** Of each kind of AI recommendation so many are shown. */
const MOST_PICKS = 3

/**
 * What the recommended pane shows of the library's cards: before them the user's own drafts by the AI, then what the
 * AI has picked for him.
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

/** The pick of the week leads; all others stay in the order of the service. */
export function orderLibraryItems(cards: readonly StrategyCard[]): StrategyCard[] {
  const pick = cards.find((card) => manualRecommendationEnd(card) !== null)
  return pick ? [pick, ...cards.filter((card) => card !== pick)] : [...cards]
}
