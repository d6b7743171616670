import { computed, watch, type Ref } from 'vue'
import { searchCoins } from '@/market/coins'
import { toMarketRow, type MarketRow } from '@/market/row'
import { marketVenue } from '@/market/venue'
import { useLatest } from '@/ui/useLatest'
import { createPagedList } from '@/ui/usePagedList'
import { useRenewal } from '@/ui/useRenewal'

const MAX_RESULTS = 50
const TYPING_PAUSE_MS = 180

const isFound = ({ pair, name }: MarketRow, keyword: string) =>
  `${pair.replace('/', '')} ${name.toUpperCase()}`.includes(keyword)

/**
 * Searches coins while the user types. Until the service answers, the rows on screen are filtered: at the first
 * letter those are `leading`.
 */
export function useCoinSearch(text: Readonly<Ref<string>>, leading: () => readonly MarketRow[]) {
  const keyword = computed(() => text.value.trim().toUpperCase())
  const latest = useLatest()

  async function search(): Promise<MarketRow[]> {
    const wanted = latest()
    await new Promise((resolve) => setTimeout(resolve, TYPING_PAUSE_MS))
    if (!wanted()) return []
    return (await searchCoins(keyword.value, MAX_RESULTS)).map(toMarketRow)
  }

  const found = createPagedList({
    size: MAX_RESULTS,
    key: (row: MarketRow) => row.id,
    load: async () => {
      const rows = await search()
      return { rows, total: rows.length }
    },
  })
  watch([keyword, marketVenue], ([wanted, venue], [before, venueBefore]) => {
    if (!wanted) return latest()
    const onScreen = before ? found.rows : leading()
    void found.reload({ clear: true })
    if (venue === venueBefore) found.rows = onScreen.filter((row) => isFound(row, wanted))
  })
  // Filtered rows alone may miss results.
  watch(
    () => found.failed,
    (failed) => failed && (found.rows = []),
  )

  useRenewal(found, { whenShown: 'missing', when: () => keyword.value !== '' })

  return { keyword, found }
}
