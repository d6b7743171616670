/*
 * Checks how `useCandleChart` weighs the fetched bars against the live price, depending on how old
 * that price is. The data sources and the clock are mocked, while the bars are computed for real.
 * `chartWith` fills the shared mocks anew, so a chart has to be read before the next one is made.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ref, shallowRef } from 'vue'
import type { KlineBar } from '@/market/candle'
import { createEmptyQuote } from '@/market/quote'
import { useCandleChart } from './useCandleChart'

/**
 * A whole minute, so that `bar` covers exactly the minute before it.
 */
const NOW = 1_700_000_100
const bar: KlineBar = { time: NOW - 60, open: 100, high: 101, low: 99, close: 100, volume: 1 }

const series = vi.hoisted(() => ({ value: {} as Record<string, unknown> }))
const quote = vi.hoisted(() => ({ value: {} }))
vi.mock('@/market/useMarketKline', () => ({ useMarketKline: () => series }))
vi.mock('@/market/liveQuote', () => ({ useMarketQuote: () => quote }))
vi.mock('@/market/venue', () => ({ marketVenue: () => 'weex', venueState: () => () => ({}) }))
const clock = ref(0)
vi.mock('@/ui/useTicker', () => ({ useTicker: () => clock, useServiceTicker: () => clock }))
vi.mock('@/platform/pages')

// `chartWith` sets the system time, which would otherwise last into the next test.
afterEach(() => void vi.useRealTimers())

function chartWith(bars: KlineBar[], state: string, priceAge: number) {
  const heardAt = NOW * 1000
  // 30 seconds before NOW is still within the minute of `bar`, so a live price changes that bar
  // and starts no other.
  clock.value = heardAt - 30_000
  vi.setSystemTime(clock.value)
  series.value = {
    bars: shallowRef(bars),
    formingBar: ref(null),
    state: ref(state),
    revision: ref(0),
    heardAt,
  }
  quote.value = {
    ...createEmptyQuote('BTCUSDT'),
    lastPrice: 90,
    changePercent: 1,
    pricedAt: heardAt - priceAge,
    heardAt,
  }
  return useCandleChart(ref('BTC/USDT'), ref('1m'), ref('VOL'))
}

test('the newest bar follows the live price, not one from before the page was left', () => {
  expect(chartWith([bar], 'ready', 1000).bars.value).toEqual([{ ...bar, low: 90, close: 90 }])
  // 120,000 ms behind the bars is more than the 5000 allowed, so the bar's own close of 100
  // counts.
  expect(chartWith([bar], 'ready', 120_000).bars.value).toEqual([bar])
})

test('a coin without bars shows its price', () => {
  expect(chartWith([], 'empty', 0).bars.value).toMatchObject([{ high: 90, low: 90, volume: 0 }])
  // While loading, an empty list says nothing about the coin yet.
  expect(chartWith([], 'loading', 0).bars.value).toEqual([])
})

test('without a word from the exchange the price loses its colour and makes no bar', () => {
  const { bars, summary, priceAge } = chartWith([bar], 'ready', 0)
  // 29 seconds of silence are within the limit of 30. A new minute has begun, so the price makes a
  // second bar.
  clock.value = NOW * 1000 + 29_000
  expect([priceAge.value, bars.value.length, summary.value.trend]).toEqual([0, 2, 'is-up'])
  clock.value = NOW * 1000 + 31_000
  expect([priceAge.value, bars.value.length, summary.value.trend]).toEqual([31_000, 1, 'is-flat'])
})
