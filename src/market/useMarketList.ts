import { computed, reactive, ref, toValue, watch, type ComputedRef, type MaybeRefOrGetter } from 'vue'
import { preparePage, usePage } from '@/platform/pages'
import type { PagedList } from '@/ui/usePagedList'
import type { CoinTicker } from './coin'
import { useCoins, type MarketRank } from './coins'
import { toMarketRow, type MarketRow } from './row'
import { useLiveQuotes } from './useLiveQuotes'
import { marketVenue } from './venue'

interface MarketListOptions {
  rank?: MaybeRefOrGetter<MarketRank>
  /** So many rows show at first, and as many more with each `more()`. */
  limit?: number
  /** The rows in sight, `end` not included: only these get live prices. The first ones when missing. */
  subscribeRange?: MaybeRefOrGetter<{ start: number; end: number }>
  /** The first rows stay the same coins, whatever a refresh brings. */
  pinned?: boolean
}

/** By these, another coin leads every minute. */
const MOVING: readonly MarketRank[] = ['gainers', 'losers']
/** No more rows than these are live, however high the screen. */
const MOST_LIVE = 40

/** The rank that the user has looked through last. */
const lastRank = ref<MarketRank>('main')

/** The coins that one can go on to from a coin. */
export function useMarketCoins(): ComputedRef<readonly CoinTicker[]> {
  const list = useCoins(lastRank)
  return computed(() => list.value.rows)
}

/** A list of coins with live prices, for `PagedList` or a few rows of one's own. */
export function useMarketList({
  rank = 'main',
  limit = 30,
  subscribeRange,
  pinned = false,
}: MarketListOptions = {}): PagedList<MarketRow> {
  preparePage('/pages/market/detail')
  const list = useCoins(rank)
  const shown = ref(limit)
  watch(list, () => (shown.value = limit))
  watch(
    () => toValue(rank),
    (chosen) => {
      if (!pinned) lastRank.value = chosen
      if (MOVING.includes(chosen) && list.value.rows.length > 0) void list.value.reload({ clear: true })
    },
    { immediate: true },
  )

  const coins = computed<readonly CoinTicker[]>(() => list.value.rows.slice(0, shown.value))
  const first = computed<{ venue: string; coins: readonly CoinTicker[] }>((before) => {
    const venue = marketVenue()
    return before?.coins.length && before.venue === venue ? before : { venue, coins: coins.value }
  })
  const visibleCoins = computed(() => (pinned ? first.value.coins : coins.value))

  useLiveQuotes(() => {
    const { start, end } = toValue(subscribeRange) ?? { start: 0, end: shown.value }
    return visibleCoins.value.slice(start, Math.min(end, start + MOST_LIVE)).map((coin) => coin.wsSymbol)
  })

  /** The same row for the same coin, so that only new ones are rendered. */
  const { visible } = usePage()
  const rows = new WeakMap<CoinTicker, MarketRow>()
  function rowOf(coin: CoinTicker): MarketRow {
    const row = rows.get(coin) ?? toMarketRow(coin, () => visible.value)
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
