import { computed, ref, shallowRef, watch } from 'vue'
import { newsApi } from '@/api/news'
import { localeVersion } from '@/locale'
import { normalizeNews, type NewsItem } from '@/market/news'
import { usePage } from '@/platform/pages'
import { useLatest } from '@/ui/useLatest'

const ASK_EVERY = 3000
const MOST_ASKED = 60

/** An article. The AI reads it on request, so its reading may come some time later. */
export function useArticle(id: string) {
  const { visible } = usePage()
  const article = shallowRef<NewsItem | null>(null)
  const state = ref<'loading' | 'failed' | 'missing' | 'here'>('loading')
  const asked = ref(0)
  const latest = useLatest()

  async function load() {
    const wanted = latest()
    if (!article.value) state.value = 'loading'
    try {
      const reply = id ? normalizeNews(await newsApi.getDetail(id, { trigger_ai: true })) : null
      if (!wanted()) return
      article.value = reply?.title ? reply : null
      state.value = article.value ? 'here' : 'missing'
      asked.value = 0
    } catch {
      if (wanted() && !article.value) state.value = 'failed'
    }
  }

  async function askForReading() {
    const read = article.value
    asked.value++
    try {
      const { ai } = normalizeNews(await newsApi.getDetail(id, { trigger_ai: false }))
      // The rest stays as it is: somebody is reading it.
      if (ai && read && article.value === read) article.value = { ...read, ai }
    } catch {
      // The next one may get it.
    }
  }

  const isAwaited = computed(() => article.value?.ai === null && asked.value < MOST_ASKED)
  watch(
    () => isAwaited.value && visible.value,
    (awaited, _before, onCleanup) => {
      if (!awaited) return
      const timer = setInterval(askForReading, ASK_EVERY)
      onCleanup(() => clearInterval(timer))
    },
  )
  watch(localeVersion, load, { immediate: true })

  return { article, state, load }
}
