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
  /** Rows at first, and added by each `more()`. */
  limit?: number
  /** Keeps showing the first coins that were loaded. */
  pinned?: boolean
}

/** The rank that the user looked at last. */
const lastRank = ref<MarketRank>('main')

/** The coins that the chart page offers to switch to. */
export function useMarketCoins(): ComputedRef<readonly CoinTicker[]> {
  const list = useCoins(lastRank)
  return computed(() => list.value.rows)
}

/** A ranking as rows, for `PagedList` or a section of its own. */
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

  /** One row object per coin, so that unchanged rows aren't rendered again. */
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
    error: computed(() => list.value.error),
    view: computed(() => list.value.view),
    key: (row: MarketRow) => row.id,
    reload: (options?: { clear?: boolean }) => list.value.reload(options),
    more,
    retry: () => list.value.retry(),
  })
}
