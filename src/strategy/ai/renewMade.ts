import { computed, watch } from 'vue'
import { currentToken } from '@/api/session'
import { usePage } from '@/platform/pages'
import { soon } from '@/platform/system'
import type { StrategyCard } from '@/strategy/record/card'
import { fetchRunStatus } from '@/strategy/record/fetchRunStatus'
import { madeOf, noteRunStatus, type MadeStrategy } from '@/strategy/record/madeStrategies'

/** The strategy's current status at the service. Rejects if that doesn't say. */
export async function fetchMade(key: string): Promise<MadeStrategy | undefined> {
  const made = madeOf(key)
  const status = made && (await fetchRunStatus(made.id))
  // Anything that the user has done in the meantime is newer.
  if (status !== undefined && madeOf(key)?.status === made?.status) noteRunStatus(made!.id, status)
  return madeOf(key)
}

const keyOf = ({ id, _syntheticDraft: draft }: StrategyCard) => draft?.aiCacheKey ?? `strategy:${id}`

/** For screens with recommendations: the user may have paused or deleted their strategies elsewhere. */
export function renewMadeStrategies(cards: () => readonly StrategyCard[]): void {
  const { visible } = usePage()
  const made = computed(() =>
    visible.value && currentToken.value
      ? cards()
          .map(keyOf)
          .filter((key) => madeOf(key)?.status)
      : [],
  )
  watch(
    () => made.value.join(),
    () => soon(() => made.value.forEach((key) => void fetchMade(key).catch(() => {}))),
    { immediate: true },
  )
}
