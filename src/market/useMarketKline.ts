import { computed, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { CandleSeries } from './candleSeries'
import type { KlineInterval } from './interval'
import { venueState } from './venue'

const MAX_KEPT = 24

const kept = venueState(() => new Map<string, CandleSeries>())

function seriesOf(pair: string, interval: KlineInterval): CandleSeries {
  const key = `${pair} ${interval}`
  const all = kept()
  const series = all.get(key) ?? new CandleSeries(pair, interval)
  // Most recently used last.
  all.delete(key)
  all.set(key, series)
  const [oldest] = all.keys()
  if (all.size > MAX_KEPT) all.delete(oldest!)
  return series
}

/** Loads a pair's first candles while its page is still opening. */
export const prepareKline = (pair: string) => void seriesOf(pair, '1m').load()

/** The candles of a pair, live while the page shows. Candles from an earlier visit show at once. */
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
