import { computed, effectScope, toValue, watch, type ComputedRef, type MaybeRefOrGetter } from 'vue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { coinApi } from '@/api/coin'
import { fieldsOf } from '@/api/fields'
import { marketApi } from '@/api/market'
import { findList, unwrapData, unwrapList } from '@/api/reply'
import { usePage } from '@/platform/pages'
import { createPagedList, type PagedList } from '@/ui/usePagedList'
import { useRenewal, type Renewable } from '@/ui/useRenewal'
import { normalizeCoinList, type CoinTicker } from './coin'
import { quoteOfCoin } from './quote'
import { marketQuotes } from './quotes'
import { isBitgetMarket, venueState } from './venue'

export type MarketRank = 'main' | 'new' | 'gainers' | 'losers'

const PAGE = 30
/** Older rankings are loaded again. */
const FRESH_MS = 3 * 60_000

/** The coins of a rank in the service's order, shared by all pages. */
interface Ranking extends Renewable {
  list: PagedList<CoinTicker>
}

const rankings = venueState(() => new Map<MarketRank, Ranking>())

function rankingOf(rank: MarketRank): Ranking {
  const ranking = rankings().get(rank) ?? effectScope(true).run(() => createRanking(rank))!
  rankings().set(rank, ranking)
  return ranking
}

function createRanking(rank: MarketRank): Ranking {
  let pages = 0
  let askedAt = -Infinity
  const list = createPagedList<CoinTicker>({
    size: PAGE,
    key: (coin) => coin.id,
    load(page) {
      pages = page
      if (page === 1) askedAt = performance.now()
      return loadPage(rank, page)
    },
  })

  /** Loads all pages again and shows them together, so that the list keeps its length and never empties. */
  async function renew() {
    if (list.failed || list.view === 'loading') return list.retry()
    if (performance.now() - askedAt < FRESH_MS) return
    askedAt = performance.now()
    const before = list.rows
    try {
      const replies = await Promise.all(Array.from({ length: pages }, (_, i) => loadPage(rank, i + 1)))
      const coins = new Map(replies.flatMap(({ rows }) => rows).map((coin) => [coin.id, coin]))
      // The user may have loaded more or pulled to refresh in the meantime.
      if (coins.size && list.rows === before) list.rows = [...coins.values()]
    } catch (error) {
      console.warn('[market] a ranking was not renewed', error)
    }
  }

  return {
    list,
    get view() {
      return list.view
    },
    get loading() {
      return list.loading
    },
    get failed() {
      return list.failed
    },
    get error() {
      return list.error
    },
    async reload({ clear, force = true } = {}) {
      if (force) await list.reload({ clear })
      else if (!list.loading) await renew()
    },
    retry: () => list.retry(),
  }
}

async function loadPage(rank: MarketRank, page: number) {
  const store = receiveCoins()
  const query = { page, size: PAGE, rank, with_quote: true }
  const reply = await (isBitgetMarket() ? bitgetMarketApi.getCoins(query) : coinApi.getList(query))
  return {
    rows: store(reply),
    total: fieldsOf(unwrapData(reply)).number('total'),
    received: unwrapList(reply).length,
  }
}

/** Gives a reader of coins that also stores their quotes. Call it before the request: it belongs to one exchange. */
function receiveCoins(): (reply: unknown) => CoinTicker[] {
  const quotes = marketQuotes()
  return (reply) => {
    // Only an empty list allows the app to say "nothing found".
    if (!findList(reply)) throw new Error('the reply has no list')
    const coins = normalizeCoinList(reply)
    for (const coin of coins) quotes.take(quoteOfCoin(coin))
    return coins
  }
}

/** Searches the current exchange. */
export async function searchCoins(keyword: string, most: number): Promise<CoinTicker[]> {
  const store = receiveCoins()
  return store(
    await (isBitgetMarket()
      ? bitgetMarketApi.getCoins({ page: 1, size: most, keyword })
      : marketApi.searchSymbols({ keyword, limit: most })),
  )
}

/** The coins of a rank, kept up to date while the page shows. */
export function useCoins(rank: MaybeRefOrGetter<MarketRank>): ComputedRef<PagedList<CoinTicker>> {
  const { visible } = usePage()
  const ranking = computed(() => rankingOf(toValue(rank)))
  useRenewal(ranking)
  // Also after a change of rank, and while the page stays open.
  watch(
    () => visible.value && ranking.value,
    (shown, _before, onCleanup) => {
      if (!shown) return
      const renew = () => void shown.reload({ force: false })
      renew()
      const timer = setInterval(renew, FRESH_MS / 6)
      onCleanup(() => clearInterval(timer))
    },
    { immediate: true },
  )
  return computed(() => ranking.value.list)
}
