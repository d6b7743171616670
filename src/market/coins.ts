import { computed, effectScope, toValue, watch, type ComputedRef, type MaybeRefOrGetter } from 'vue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { coinApi } from '@/api/coin'
import { fieldsOf } from '@/api/fields'
import { unwrapData, unwrapList } from '@/api/reply'
import { createPagedList, type PagedList } from '@/ui/usePagedList'
import { useRenewal } from '@/ui/useRenewal'
import { normalizeCoinList, type CoinTicker } from './coin'
import { quoteOfCoin } from './quote'
import { marketQuotes } from './quotes'
import { isBitgetMarket, venueState } from './venue'

export type MarketRank = 'main' | 'new' | 'gainers' | 'losers'

const PAGE = 30

const lists = venueState(() => new Map<MarketRank, PagedList<CoinTicker>>())

/** The coins of a rank, in the service's order: one list for the whole app, kept when its screen is left. */
function coinsOf(rank: MarketRank): PagedList<CoinTicker> {
  const held = lists().get(rank)
  if (held) return held
  const scope = effectScope(true)
  const list = scope.run(() =>
    createPagedList<CoinTicker>({ size: PAGE, key: (coin) => coin.id, load: loadPage }),
  )!
  lists().set(rank, list)
  return list

  async function loadPage(page: number, size: number) {
    const store = receiveCoins()
    const query = { page, size, rank, with_quote: true }
    const reply = await (isBitgetMarket() ? bitgetMarketApi.getCoins(query) : coinApi.getList(query))
    return {
      rows: store(reply),
      total: fieldsOf(unwrapData(reply)).number('total'),
      received: unwrapList(reply).length,
    }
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

/** The list of a rank, asked for when it isn't there. */
export function useCoins(rank: MaybeRefOrGetter<MarketRank>): ComputedRef<PagedList<CoinTicker>> {
  const list = computed(() => coinsOf(toValue(rank)))
  useRenewal(list, { whenShown: 'missing' })
  watch(list, ({ view, loading, retry }) => {
    if (view === 'loading' && !loading) void retry()
  })
  return list
}

/** Resolves when the leading coins and their quotes have been asked for anew, also when that has failed. */
export const refreshMarketCoins = () => coinsOf('main').reload()
