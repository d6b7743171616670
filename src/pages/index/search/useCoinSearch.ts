import { computed, watch, type Ref } from 'vue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { marketApi } from '@/api/market'
import { receiveCoins } from '@/market/coins'
import { toMarketRow, type MarketRow } from '@/market/row'
import { isBitgetMarket, marketVenue } from '@/market/venue'
import { useLatest } from '@/ui/useLatest'
import { createPagedList } from '@/ui/usePagedList'

const MOST = 50
/** So long typing must rest before the service is asked. */
const REST = 180

const isFound = ({ pair, name }: MarketRow, keyword: string) =>
  `${pair.replace('/', '')} ${name.toUpperCase()}`.includes(keyword)

/**
 * The coins that fit a text, at the exchange whose market the app shows. Until it has answered, those that fit
 * stay from the rows on screen, which are `leading` before the first letter.
 */
export function useCoinSearch(text: Readonly<Ref<string>>, leading: () => readonly MarketRow[]) {
  const keyword = computed(() => text.value.trim().toUpperCase())
  const latest = useLatest()

  async function search(): Promise<MarketRow[]> {
    const wanted = latest()
    await new Promise((resolve) => setTimeout(resolve, REST))
    if (!wanted()) return []
    const readCoins = receiveCoins()
    const reply = await (isBitgetMarket()
      ? bitgetMarketApi.getCoins({ page: 1, size: MOST, keyword: keyword.value })
      : marketApi.searchSymbols({ keyword: keyword.value, limit: MOST }))
    return readCoins(reply).map((coin) => toMarketRow(coin))
  }

  const found = createPagedList({
    size: MOST,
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
  // Without an answer, nobody knows what is missing among them.
  watch(
    () => found.failed,
    (failed) => failed && (found.rows = []),
  )

  return { keyword, found }
}
