import { buildAiDraftCards } from '@/strategy/ai/aiCard'
import { markAiRecommendedItems } from '@/strategy/ai/recommendedMarks'
import { PAGE_SIZE } from '@/strategy/list/useStrategyList'
import type { StrategyCard } from '@/strategy/record/card'
import { manualRecommendationEnd } from '@/strategy/record/cardState'

/** Of the strategies by the AI, and of its picks from the library, no more than this many show. */
const MOST_PICKS = 3

/**
 * The cards of the recommended pane: first the user's own drafts by the AI, then the AI's picks for the user, then the
 * rest. The picks that lead come from the first page, so that no card moves when more arrive.
 */
export function buildRecommendedList(library: readonly StrategyCard[]): StrategyCard[] {
  const marked = markAiRecommendedItems([...library])
  const firstPage = marked.slice(0, PAGE_SIZE)
  const picked = new Set(marked.filter((card) => card.isAiRecommended).map((card) => card.title))
  const cards = new Set([
    ...firstPage.filter(isPickOfWeek).slice(0, 1),
    ...buildAiDraftCards().filter((card) => !picked.has(card.title)),
    ...firstPage.filter((card) => card.isAiRecommended),
    ...marked,
  ])
  const counts = { ai_generated: 0, system: 0 }
  return [...cards].filter(
    ({ isAiRecommended, aiRecommendSource = 'system' }) =>
      !isAiRecommended || ++counts[aiRecommendSource] <= MOST_PICKS,
  )
}

const isPickOfWeek = (card: StrategyCard) => manualRecommendationEnd(card) !== null

/** The pick of the week comes first if the first page has it. All others keep the service's order. */
export const orderLibraryItems = (cards: readonly StrategyCard[]): StrategyCard[] => [
  ...new Set([...cards.slice(0, PAGE_SIZE).filter(isPickOfWeek).slice(0, 1), ...cards]),
]
