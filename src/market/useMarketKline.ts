import { computed, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { CandleSeries } from './candleSeries'
import type { KlineInterval } from './interval'
import { venueState } from './venue'

/** So many are kept for when one comes back to them. */
const MOST_KEPT = 24

const kept = venueState(() => new Map<string, CandleSeries>())

function seriesOf(pair: string, interval: KlineInterval): CandleSeries {
  const key = `${pair} ${interval}`
  const all = kept()
  const series = all.get(key) ?? new CandleSeries(pair, interval)
  // The one used last stands last.
  all.delete(key)
  all.set(key, series)
  const [oldest] = all.keys()
  if (all.size > MOST_KEPT) all.delete(oldest!)
  return series
}

/** Asks for the candles that the page of a pair begins with, while the page itself is still opening. */
export const prepareKline = (pair: string) => void seriesOf(pair, '1m').load()

/** The candles of a pair, live while the page shows. Those of an earlier visit are there at once. */
export function useMarketKline(pair: () => string, interval: () => KlineInterval) {
  const { visible } = usePage()
  const series = computed(() => seriesOf(pair(), interval()))
  watch(
    () => (visible.value && pair() ? series.value : null),
    (now, _before, onCleanup) => now && onCleanup(now.follow()),
    { immediate: true },
  )
  return series
}
