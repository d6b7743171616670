import { computed, ref } from 'vue'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { openLoginPage } from '@/api/loginPage'
import { findList, unwrapData } from '@/api/reply'
import { currentToken, getToken } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import { useLoaded, type Loaded } from '@/ui/useLoaded'
import type { StrategyDetail } from './strategyDetail'

/** Whether the user likes the strategy: as its record says, else as the list of all that he likes does. */
export function useFavorite(id: string, detail: Loaded<StrategyDetail>) {
  const favorites = useLoaded(
    async () => findList(await strategyApi.getFavoriteIds())?.map((favorite) => String(favorite)),
    {
      when: () => currentToken.value !== '' && detail.data?.isFavorite === null,
      whenShown: 'missing',
      later: true,
    },
  )
  /** What the user has made of it on this page. */
  const chosen = ref<boolean | null>(null)
  const isFavorite = computed(
    () => chosen.value ?? detail.data?.isFavorite ?? favorites.data?.includes(id) ?? false,
  )

  let busy = false
  async function toggleFavorite() {
    if (!getToken()) return void openLoginPage()
    if (busy) return
    busy = true
    try {
      const field = fieldsOf(unwrapData(await strategyApi.toggleFavorite(id)))
      chosen.value = field.flag('is_favorited')
      toast(chosen.value ? 'strategy.detail.favorite.added' : 'strategy.detail.favorite.removed', {
        duration: 1500,
      })
    } catch (error) {
      showFailure(error)
    } finally {
      busy = false
    }
  }

  return { isFavorite, toggleFavorite }
}
