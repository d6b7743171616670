import { computed } from 'vue'
import { openLoginOnWay } from '@/account/wayBack'
import { showFailure } from '@/api/failure'
import { currentToken, getToken } from '@/api/session'
import { toast } from '@/platform/dialogs'
import { fetchFavouriteIds, setFavourite } from '@/strategy/favourite'
import { useLoaded, type Loaded } from '@/ui/useLoaded'
import type { StrategyDetail } from './strategyDetail'

/** Whether the strategy is one of the user's favourites, according to its record or else to the list of favourites. */
export function useFavorite(id: string, detail: Loaded<StrategyDetail>) {
  const favorites = useLoaded(fetchFavouriteIds, {
    when: () => currentToken.value !== '' && detail.data?.isFavorite === null,
    later: true,
  })
  const isFavorite = computed(() => detail.data?.isFavorite ?? favorites.data?.includes(id) ?? false)

  let busy = false
  async function toggleFavorite() {
    if (!getToken()) return void openLoginOnWay()
    if (busy) return
    busy = true
    const wanted = !isFavorite.value
    try {
      await setFavourite(id, wanted)
      if (detail.data) detail.data = { ...detail.data, isFavorite: wanted }
      toast(wanted ? 'strategy.detail.favorite.added' : 'strategy.detail.favorite.removed', {
        duration: 1500,
      })
      // An answer that was asked for before this change doesn't include it.
      if (detail.loading) void detail.reload()
    } catch (error) {
      showFailure(error)
      // It may have worked anyway.
      void detail.reload()
    } finally {
      busy = false
    }
  }

  return { isFavorite, toggleFavorite }
}
