import { buildAiDraftCards } from '@/strategy/ai/aiCard'
import { markAiRecommendedItems } from '@/strategy/ai/recommendedMarks'
import { PAGE_SIZE } from '@/strategy/list/useStrategyList'
import type { StrategyCard } from '@/strategy/record/card'
import { manualRecommendationEnd } from '@/strategy/record/cardState'

/** The AI's recommendations lead with at most this many of each kind. */
const MOST_PICKS = 3

/**
 * The cards of the recommended pane: first the user's own drafts by the AI, then the AI's picks for the user, then the
 * rest. The picks come from the first page, so that no card moves when more arrive.
 */
export function buildRecommendedList(library: readonly StrategyCard[]): StrategyCard[] {
  const marked = markAiRecommendedItems([...library])
  const picked = new Set(marked.filter((card) => card.isAiRecommended).map((card) => card.title))
  const leading = [
    ...buildAiDraftCards()
      .filter((card) => !picked.has(card.title))
      .slice(0, MOST_PICKS),
    ...marked
      .slice(0, PAGE_SIZE)
      .filter((card) => card.isAiRecommended)
      .slice(0, MOST_PICKS),
  ]
  return orderLibraryItems([...leading, ...marked.filter((card) => !leading.includes(card))])
}

/** The pick of the week comes first if the first page has it. All others keep the service's order. */
export function orderLibraryItems(cards: readonly StrategyCard[]): StrategyCard[] {
  const pick = cards.slice(0, PAGE_SIZE).find((card) => manualRecommendationEnd(card) !== null)
  return pick ? [pick, ...cards.filter((card) => card !== pick)] : [...cards]
}
