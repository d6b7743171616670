import { computed, ref, watch } from 'vue'
import { fetchArticle, type NewsItem } from '@/market/news'
import { usePage } from '@/platform/pages'
import { usePageSubject } from '@/ui/usePageSubject'

const AI_POLL_MS = 3000
const AI_MAX_POLLS = 60

/** An article, null when there is none. Its AI reading may arrive later and is polled for. */
export function useArticle(id: string) {
  const { visible } = usePage()
  const asked = ref(0)
  const { item: loaded, isGone } = usePageSubject<{ article: NewsItem | null }>(
    async () => {
      const reply = await fetchArticle(id, { askAi: true })
      asked.value = 0
      return { article: reply.title ? reply : null }
    },
    { id },
  )
  const article = computed(() => loaded.data?.article ?? null)

  async function askForReading() {
    const read = article.value
    asked.value++
    try {
      const { ai } = await fetchArticle(id, { askAi: false })
      // Only the AI's part is replaced: the user is reading the rest.
      if (ai && read && article.value === read) loaded.data = { article: { ...read, ai } }
    } catch {
      // The next poll tries again.
    }
  }

  watch(
    () => visible.value && article.value?.ai === null && asked.value < AI_MAX_POLLS,
    (isAwaited, _before, onCleanup) => {
      if (!isAwaited) return
      const timer = setInterval(askForReading, AI_POLL_MS)
      onCleanup(() => clearInterval(timer))
    },
  )

  return { loaded, article, isGone }
}
