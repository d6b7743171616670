import { computed, watch, type ComputedRef } from 'vue'
import { isPlainObject } from '@/api/reply'
import { getAppSocket } from '@/api/socket'
import { usePage } from '@/platform/pages'
import { tickerChannel, toExchangeSymbol } from './pair'
import type { MarketQuote } from './quote'
import { getQuote, marketQuotes, refreshQuotes } from './quotes'
import { isBitgetMarket, marketVenue } from './venue'

/** In ms. The service is asked once no new row has come into sight for this long, so once per scroll. */
const SCROLL_PAUSE_MS = 300
const LIST_POLL_MS = 30_000
const PAGE_POLL_MS = 15_000

let listening = false

/** Has WEEX send each new price until the returned function is called. Bitget sends none and is polled. */
function joinTicker(pair: string): () => void {
  if (isBitgetMarket()) return () => {}
  if (!listening) {
    listening = true
    getAppSocket().onCommand('ticker', ({ channel, data }) => {
      if (isPlainObject(data)) marketQuotes().tick(channel ?? String(data.s ?? data.symbol), data)
    })
  }
  return getAppSocket().subscribeChannel(tickerChannel(pair))
}

/** The rows in sight, of all lists. */
const rows = new Set<{ wsSymbol: string }>()
let nextAsk: ReturnType<typeof setTimeout> | undefined

function askAfter(delay: number): void {
  clearTimeout(nextAsk)
  nextAsk = setTimeout(() => {
    void refreshQuotes([...new Set(Array.from(rows, ({ wsSymbol }) => wsSymbol))], LIST_POLL_MS / 2)
    askAfter(LIST_POLL_MS)
  }, delay)
}

function followRow(pair: string): () => void {
  const leaveTicker = joinTicker(pair)
  const row = { wsSymbol: toExchangeSymbol(pair) }
  rows.add(row)
  askAfter(SCROLL_PAUSE_MS)
  return () => {
    leaveTicker()
    rows.delete(row)
    if (!rows.size) clearTimeout(nextAsk)
  }
}

/** Keeps the quotes behind a list's row live while the row is in sight. */
export function useLiveQuotes(pairs: () => readonly string[], isInSight: () => boolean): void {
  watch(
    () => isInSight() && [marketVenue(), ...pairs()].join(' '),
    (live, _before, onCleanup) => {
      if (!live) return
      const leave = pairs().map(followRow)
      onCleanup(() => leave.forEach((end) => end()))
    },
    { immediate: true },
  )
}

export const useLiveQuote = (pair: () => string, isInSight: () => boolean) =>
  useLiveQuotes(() => [pair()], isInSight)

/** The live quote of the pair that a page shows. */
export function useMarketQuote(pair: () => string): ComputedRef<MarketQuote> {
  const { visible } = usePage()
  const wsSymbol = computed(() => toExchangeSymbol(pair()))
  const ask = (age: number) => void refreshQuotes([wsSymbol.value], age)
  watch(
    () => visible.value && wsSymbol.value && `${marketVenue()} ${wsSymbol.value}`,
    (live, _before, onCleanup) => {
      if (!live) return
      const leaveTicker = joinTicker(pair())
      // At once, since lists don't load all figures that the page shows.
      ask(0)
      const timer = setInterval(ask, PAGE_POLL_MS, PAGE_POLL_MS / 2)
      onCleanup(() => {
        leaveTicker()
        clearInterval(timer)
      })
    },
    { immediate: true },
  )
  return computed(() => getQuote(wsSymbol.value))
}
