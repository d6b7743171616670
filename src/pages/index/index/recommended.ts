import { computed, shallowRef } from 'vue'
import { strategyDeeds } from '@/session/strategyDeeds'
import { readAiRecommendedCache } from '@/strategy/ai/aiCache'
import { markAiRecommendedItems } from '@/strategy/ai/recommendedMarks'
import { renewMadeStrategies } from '@/strategy/ai/renewMade'
import type { StrategyCard } from '@/strategy/record/card'
import { manualRecommendationEnd } from '@/strategy/record/cardState'
import { fetchLibrary } from '@/strategy/record/library'
import { useLoaded } from '@/ui/useLoaded'

const MOST = 6

/** The user's drafts by the AI. Few users have any, so the code for them loads only if needed. */
const draftCards = shallowRef<() => StrategyCard[]>(() => [])

async function loadDraftCards(): Promise<void> {
  if (!readAiRecommendedCache()) return
  const { buildAiDraftCards } = await import('@/strategy/ai/aiCard')
  draftCards.value = buildAiDraftCards
}

/**
 * The service's recommendations, which say how the user runs them, together with the user's own drafts that the AI
 * recommends.
 */
export function useRecommended() {
  const recommended = useLoaded(
    async () => {
      const library = fetchLibrary({ tab: 'recommended', page: 1, size: MOST }, 'recommend')
      const [cards] = await Promise.all([library, loadDraftCards()])
      return cards
    },
    { later: true, outdatedBy: strategyDeeds },
  )
  const cards = computed(() => arrange(recommended.data ?? []))
  renewMadeStrategies(() => cards.value)
  return { recommended, cards }
}

/**
 * The pick of the week stands alone. Otherwise the AI's recommendations come first, starting with its own strategies.
 */
function arrange(library: StrategyCard[]): StrategyCard[] {
  const pick = library.find((card) => manualRecommendationEnd(card) !== null)
  if (pick) return markAiRecommendedItems([pick])
  const all = [...draftCards.value().slice(0, MOST), ...markAiRecommendedItems(library)]
  return [...all.filter((card) => card.isAiRecommended), ...all.filter((card) => !card.isAiRecommended)]
}
