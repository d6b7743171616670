import { computed, watch, type ComputedRef } from 'vue'
import { isPlainObject } from '@/api/reply'
import { getAppSocket } from '@/api/socket'
import { usePage } from '@/platform/pages'
import { tickerChannel, toExchangeSymbol } from './pair'
import type { MarketQuote } from './quote'
import { getQuote, marketQuotes, refreshQuotes } from './quotes'
import { isBitgetMarket, marketVenue } from './venue'

/** So long no other pair may come into sight before the service is asked: a list that scrolls asks once. */
const REST = 300
const ASK_EVERY = 30_000
/** The page of a pair asks more often than a list. */
const PAGE_ASKS_EVERY = 15_000

let listening = false

/** WEEX sends each new price until the returned function is called; Bitget has to be asked. */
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

/** What is in sight of all lists. */
const rows = new Set<{ wsSymbol: string }>()
let nextAsk: ReturnType<typeof setTimeout> | undefined

function askAfter(delay: number): void {
  clearTimeout(nextAsk)
  nextAsk = setTimeout(() => {
    void refreshQuotes([...new Set(Array.from(rows, ({ wsSymbol }) => wsSymbol))], ASK_EVERY / 2)
    askAfter(ASK_EVERY)
  }, delay)
}

function followRow(pair: string): () => void {
  const leaveTicker = joinTicker(pair)
  const row = { wsSymbol: toExchangeSymbol(pair) }
  rows.add(row)
  askAfter(REST)
  return () => {
    leaveTicker()
    rows.delete(row)
    if (!rows.size) clearTimeout(nextAsk)
  }
}

/** Keeps the quote of a row live while that is in sight. The service is asked for what the socket is silent about. */
export function useLiveQuote(pair: () => string, isInSight: () => boolean): void {
  watch(
    () => isInSight() && `${marketVenue()} ${pair()}`,
    (live, _before, onCleanup) => live && onCleanup(followRow(pair())),
    { immediate: true },
  )
}

/** The live quote of the pair that a page is about. */
export function useMarketQuote(pair: () => string): ComputedRef<MarketQuote> {
  const { visible } = usePage()
  const wsSymbol = computed(() => toExchangeSymbol(pair()))
  const ask = (age: number) => void refreshQuotes([wsSymbol.value], age)
  watch(
    () => visible.value && wsSymbol.value && `${marketVenue()} ${wsSymbol.value}`,
    (live, _before, onCleanup) => {
      if (!live) return
      const leaveTicker = joinTicker(pair())
      // Also for a known pair: lists know less of it than its own page shows.
      ask(0)
      const timer = setInterval(ask, PAGE_ASKS_EVERY, PAGE_ASKS_EVERY / 2)
      onCleanup(() => {
        leaveTicker()
        clearInterval(timer)
      })
    },
    { immediate: true },
  )
  return computed(() => getQuote(wsSymbol.value))
}
