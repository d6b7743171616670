import { computed, ref, watch } from 'vue'
import type { StrategyCard } from '@/strategy/record/card'
import { whereDeleted } from '@/strategy/record/deletions'
import { useLatest } from '@/ui/useLatest'
import { useLoaded } from '@/ui/useLoaded'
import { begun } from './begun'
import { fetchTemplates, isAbout } from './templates'

const TYPING_PAUSE_MS = 250

/** The strategies to choose from, which are searched while the user types, and the name of the new one. */
export function useTemplates() {
  const text = ref('')
  const keyword = computed(() => text.value.trim())
  const latest = useLatest()

  const loaded = useLoaded(
    async () => {
      const wanted = latest()
      if (keyword.value) await new Promise((resolve) => setTimeout(resolve, TYPING_PAUSE_MS))
      // A newer question will bring the answer.
      return wanted() ? fetchTemplates(keyword.value) : null
    },
    { whenShown: 'missing' },
  )
  watch(keyword, () => loaded.reload())

  /** Until the service has searched, the rows on screen are filtered. */
  const found = computed(() => {
    const all = (loaded.data ?? []).filter(({ id }) => !whereDeleted(id))
    const isAnswer = !loaded.loading && !loaded.failed
    return isAnswer ? all : all.filter((strategy) => isAbout(strategy, keyword.value))
  })

  /** None at first: users should choose for themselves what trades with their money. */
  const chosenId = ref('')
  const chosen = computed(() => found.value.find(({ id }) => id === chosenId.value))

  /** Until the user has typed one, it has the strategy's own name. */
  const name = computed({
    get: () => begun.names.copy ?? chosen.value?.title ?? '',
    set: (typed) => (begun.names.copy = typed),
  })

  function choose({ id }: StrategyCard): void {
    chosenId.value = id
    if (!begun.names.copy?.trim()) begun.names.copy = null
  }

  return { text, loaded, found, chosen, choose, name }
}
