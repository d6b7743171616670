import { computed, effectScope, toValue, watch, type ComputedRef, type MaybeRefOrGetter } from 'vue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { coinApi } from '@/api/coin'
import { fieldsOf } from '@/api/fields'
import { unwrapData, unwrapList } from '@/api/reply'
import { usePage } from '@/platform/pages'
import { createPagedList, type PagedList } from '@/ui/usePagedList'
import { useRenewal, type Renewable } from '@/ui/useRenewal'
import { normalizeCoinList, type CoinTicker } from './coin'
import { quoteOfCoin } from './quote'
import { marketQuotes } from './quotes'
import { isBitgetMarket, venueState } from './venue'

export type MarketRank = 'main' | 'new' | 'gainers' | 'losers'

const PAGE = 30
/** A ranking that is older is asked for again. */
const FRESH_FOR = 3 * 60_000

/** The coins of a rank, in the service's order: kept for the whole app, also when their screen is left. */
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

  /** What is on screen stays until all of its pages have come anew. */
  async function renew() {
    if (list.failed || list.view === 'loading') return list.retry()
    if (performance.now() - askedAt < FRESH_FOR) return
    askedAt = performance.now()
    const before = list.rows
    try {
      const replies = await Promise.all(Array.from({ length: pages }, (_, i) => loadPage(rank, i + 1)))
      const coins = new Map(replies.flatMap(({ rows }) => rows).map((coin) => [coin.id, coin]))
      // Further pages, or a pull, may have come first.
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

/** Reads the coins of a reply and notes their quotes; to be taken before the call, for the exchange it asks. */
export function receiveCoins(): (reply: unknown) => CoinTicker[] {
  const quotes = marketQuotes()
  return (reply) => {
    const coins = normalizeCoinList(reply)
    for (const coin of coins) quotes.take(quoteOfCoin(coin))
    return coins
  }
}

/** The list of a rank, kept up to date while the page shows. */
export function useCoins(rank: MaybeRefOrGetter<MarketRank>): ComputedRef<PagedList<CoinTicker>> {
  const { visible } = usePage()
  const ranking = computed(() => rankingOf(toValue(rank)))
  const renew = () => void ranking.value.reload({ force: false })
  useRenewal(ranking)
  watch(ranking, renew)
  watch(
    visible,
    (shown, _before, onCleanup) => {
      const timer = shown ? setInterval(renew, FRESH_FOR / 6) : undefined
      onCleanup(() => clearInterval(timer))
    },
    { immediate: true },
  )
  return computed(() => ranking.value.list)
}

/** Resolves when the leading coins and their quotes have been asked for anew, also when that has failed. */
export const refreshMarketCoins = () => rankingOf('main').list.reload()
