import { computed, ref, shallowRef } from 'vue'
import { belongsToUser } from '@/account/userState'
import { unwrapList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { buildAiDraftCards, markAiRecommendedItems } from '@/strategy/ai/aiCard'
import { normalizeStrategyCards, type StrategyCard } from '@/strategy/card/card'
import { manualRecommendationEnd } from '@/strategy/card/cardState'
import { useLatest } from '@/ui/useLatest'

/** The service's recommendations, which say how the user runs them; null until they are known. */
const rows = shallowRef<unknown[] | null>(null)
const failed = ref(false)
const latest = useLatest()

belongsToUser(() => {
  latest()
  rows.value = null
  failed.value = false
})

export async function loadRecommended(): Promise<void> {
  const wanted = latest()
  try {
    const reply = await strategyApi.getLibrary({ tab: 'recommended', page: 1, size: 6 })
    if (!wanted()) return
    rows.value = unwrapList(reply)
    failed.value = false
  } catch {
    if (wanted()) failed.value = true
  }
}

const cards = computed(() => arrange(normalizeStrategyCards(rows.value ?? [], 'recommend')))

/** The pick of the week stands alone; else what the AI recommends comes first, its own strategies before all. */
function arrange(library: StrategyCard[]): StrategyCard[] {
  const pick = library.find((card) => manualRecommendationEnd(card) !== null)
  if (pick) return markAiRecommendedItems([pick])
  const all = [...buildAiDraftCards(), ...markAiRecommendedItems(library)]
  return [...all.filter((card) => card.isAiRecommended), ...all.filter((card) => !card.isAiRecommended)]
}

export const useRecommended = () => ({
  cards,
  loaded: computed(() => rows.value !== null),
  failed,
})
