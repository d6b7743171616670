import { computed } from 'vue'
import { buildAiDraftCards, markAiRecommendedItems } from '@/strategy/ai/aiCard'
import type { StrategyCard } from '@/strategy/card/card'
import { manualRecommendationEnd } from '@/strategy/card/cardState'
import { fetchLibrary } from '@/strategy/card/library'
import { useLoaded } from '@/ui/useLoaded'

const MOST = 6

/** The service's recommendations, which say how the user runs them, among his own drafts that the AI recommends. */
export function useRecommended() {
  const recommended = useLoaded(
    () => fetchLibrary({ tab: 'recommended', page: 1, size: MOST }, 'recommend'),
    { later: true },
  )
  return { recommended, cards: computed(() => arrange(recommended.data ?? [])) }
}

/** The pick of the week stands alone; else what the AI recommends comes first, its own strategies before all. */
function arrange(library: StrategyCard[]): StrategyCard[] {
  const pick = library.find((card) => manualRecommendationEnd(card) !== null)
  if (pick) return markAiRecommendedItems([pick])
  const all = [...buildAiDraftCards().slice(0, MOST), ...markAiRecommendedItems(library)]
  return [...all.filter((card) => card.isAiRecommended), ...all.filter((card) => !card.isAiRecommended)]
}
