import { computed, ref, shallowRef } from 'vue'
import { belongsToUser } from '@/account/userState'
import { buildAiDraftCards, markAiRecommendedItems } from '@/strategy/ai/aiCard'
import type { StrategyCard } from '@/strategy/card/card'
import { manualRecommendationEnd } from '@/strategy/card/cardState'
import { fetchLibrary } from '@/strategy/card/library'
import { useLatest } from '@/ui/useLatest'

const MOST = 6

/** The service's recommendations, which say how the user runs them; null until they are known. */
const recommended = shallowRef<StrategyCard[] | null>(null)
const failed = ref(false)
const latest = useLatest()

belongsToUser(() => {
  latest()
  recommended.value = null
  failed.value = false
})

export async function loadRecommended(): Promise<void> {
  const wanted = latest()
  try {
    const loaded = await fetchLibrary({ tab: 'recommended', page: 1, size: MOST }, 'recommend')
    if (!wanted()) return
    recommended.value = loaded
    failed.value = false
  } catch {
    if (wanted()) failed.value = true
  }
}

const cards = computed(() => arrange(recommended.value ?? []))

/** The pick of the week stands alone; else what the AI recommends comes first, its own strategies before all. */
function arrange(library: StrategyCard[]): StrategyCard[] {
  const pick = library.find((card) => manualRecommendationEnd(card) !== null)
  if (pick) return markAiRecommendedItems([pick])
  const all = [...buildAiDraftCards().slice(0, MOST), ...markAiRecommendedItems(library)]
  return [...all.filter((card) => card.isAiRecommended), ...all.filter((card) => !card.isAiRecommended)]
}

export const useRecommended = () => ({
  cards,
  loaded: computed(() => recommended.value !== null),
  failed,
})
