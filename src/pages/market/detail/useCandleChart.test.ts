import { expect, test, vi } from 'vitest'
import { ref, shallowRef } from 'vue'
import type { KlineBar } from '@/market/candle'
import { createEmptyQuote } from '@/market/quote'
import { useCandleChart } from './useCandleChart'

const NOW = 1_700_000_100
const bar: KlineBar = { time: NOW - 60, open: 100, high: 101, low: 99, close: 100, volume: 1 }

const series = vi.hoisted(() => ({ value: {} as Record<string, unknown> }))
const quote = vi.hoisted(() => ({ value: {} }))
vi.mock('@/market/useMarketKline', () => ({ useMarketKline: () => series }))
vi.mock('@/market/liveQuote', () => ({ useMarketQuote: () => quote }))
vi.mock('@/market/venue', () => ({ marketVenue: () => 'weex' }))
vi.mock('@/ui/useTicker', () => ({ useTicker: () => ref(NOW * 1000 - 30_000) }))

function chartWith(bars: KlineBar[], state: string, priceAge: number) {
  const heardAt = NOW * 1000
  series.value = {
    bars: shallowRef(bars),
    formingBar: ref(null),
    state: ref(state),
    revision: ref(0),
    heardAt,
  }
  quote.value = { ...createEmptyQuote('BTCUSDT'), lastPrice: 90, pricedAt: heardAt - priceAge }
  return useCandleChart(ref('BTC/USDT'), ref('1m'), ref('VOL')).bars.value
}

test('the newest bar follows the live price, not one from before the page was left', () => {
  expect(chartWith([bar], 'ready', 1000)).toEqual([{ ...bar, low: 90, close: 90 }])
  expect(chartWith([bar], 'ready', 120_000)).toEqual([bar])
})

test('a coin without bars shows its price', () => {
  expect(chartWith([], 'empty', 0)).toMatchObject([{ high: 90, low: 90, volume: 0 }])
  expect(chartWith([], 'loading', 0)).toEqual([])
})
