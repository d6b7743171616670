import {
  computed,
  reactive,
  ref,
  toValue,
  watch,
  watchEffect,
  type ComputedRef,
  type MaybeRefOrGetter,
} from 'vue'
import { preparePage } from '@/platform/pages'
import type { PagedList } from '@/ui/usePagedList'
import type { CoinTicker } from './coin'
import { useCoins, type MarketRank } from './coins'
import { toMarketRow, type MarketRow } from './row'
import { marketVenue } from './venue'

interface MarketListOptions {
  rank?: MaybeRefOrGetter<MarketRank>
  /** So many rows show at first, and as many more with each `more()`. */
  limit?: number
  /** The first rows stay the same coins, whatever a refresh brings. */
  pinned?: boolean
}

/** The rank that the user has looked through last. */
const lastRank = ref<MarketRank>('main')

/** The coins that one can go on to from a coin. */
export function useMarketCoins(): ComputedRef<readonly CoinTicker[]> {
  const list = useCoins(lastRank)
  return computed(() => list.value.rows)
}

/** A list of coins, for `PagedList` or a few rows of one's own. */
export function useMarketList({
  rank = 'main',
  limit = 30,
  pinned = false,
}: MarketListOptions = {}): PagedList<MarketRow> {
  preparePage('/pages/market/detail')
  const list = useCoins(rank)
  const shown = ref(limit)
  watch(list, () => (shown.value = limit))
  if (!pinned) watchEffect(() => (lastRank.value = toValue(rank)))

  const coins = computed<readonly CoinTicker[]>(() => list.value.rows.slice(0, shown.value))
  const first = computed<{ venue: string; coins: readonly CoinTicker[] }>((before) => {
    const venue = marketVenue()
    return before?.coins.length && before.venue === venue ? before : { venue, coins: coins.value }
  })
  const visibleCoins = computed(() => (pinned ? first.value.coins : coins.value))

  /** The same row for the same coin, so that only new ones are rendered. */
  const rows = new WeakMap<CoinTicker, MarketRow>()
  function rowOf(coin: CoinTicker): MarketRow {
    const row = rows.get(coin) ?? toMarketRow(coin)
    rows.set(coin, row)
    return row
  }

  async function more() {
    if (list.value.rows.length < shown.value + limit) await list.value.more()
    shown.value = Math.min(shown.value + limit, Math.max(list.value.rows.length, limit))
  }

  return reactive({
    rows: computed(() => visibleCoins.value.map(rowOf)),
    total: computed(() => list.value.total),
    ended: computed(() => list.value.ended && coins.value.length === list.value.rows.length),
    loading: computed(() => list.value.loading),
    failed: computed(() => list.value.failed),
    view: computed(() => list.value.view),
    key: (row: MarketRow) => row.id,
    reload: (options?: { clear?: boolean }) => list.value.reload(options),
    more,
    retry: () => list.value.retry(),
  })
}
