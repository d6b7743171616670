import { computed, onScopeDispose, watch, type ComputedRef } from 'vue'
import { isPlainObject } from '@/api/reply'
import { getAppSocket } from '@/api/socket'
import { usePage } from '@/platform/pages'
import { tickerChannel, toExchangeSymbol } from './pair'
import type { MarketQuote } from './quote'
import { getQuote, marketQuotes, refreshQuotes } from './quotes'
import { isBitgetMarket, marketVenue } from './venue'

/** So long the pairs must stay the same before the service is asked for them: a list that scrolls asks once. */
const REST = 300

let listening = false

function listenToTickers(): void {
  if (listening) return
  listening = true
  getAppSocket().onCommand('ticker', ({ channel, data }) => {
    if (isPlainObject(data)) marketQuotes().tick(channel ?? String(data.s ?? data.symbol), data)
  })
}

/**
 * Keeps quotes live while the page shows: WEEX sends each new price, Bitget is asked now and then, and so is
 * WEEX for pairs that it has been silent about; with `askFirst`, also for those that are known.
 */
export function useLiveQuotes(
  wsSymbols: () => readonly string[],
  { askEvery = 30_000, askFirst = false } = {},
): void {
  const { visible } = usePage()
  const held = new Map<string, () => void>()

  function hold(channels: readonly string[]) {
    const wanted = new Set(channels.filter(Boolean))
    for (const channel of wanted) {
      if (!held.has(channel)) held.set(channel, getAppSocket().subscribeChannel(channel))
    }
    for (const [channel, release] of held) {
      if (wanted.has(channel)) continue
      held.delete(channel)
      release()
    }
  }

  listenToTickers()
  watch(() => (visible.value && !isBitgetMarket() ? wsSymbols().map(tickerChannel) : []), hold, {
    immediate: true,
  })
  onScopeDispose(() => hold([]))

  watch(
    () => (visible.value && wsSymbols().length ? `${marketVenue()} ${wsSymbols()}` : ''),
    (wanted, before, onCleanup) => {
      if (!wanted) return
      const ask = (age = askEvery / 2) => void refreshQuotes(wsSymbols(), age)
      const first = setTimeout(() => ask(askFirst ? 0 : undefined), before ? REST : 0)
      const timer = setInterval(() => ask(), askEvery)
      onCleanup(() => {
        clearTimeout(first)
        clearInterval(timer)
      })
    },
    { immediate: true },
  )
}

/** The live quote of one pair, in any of its forms. */
export function useMarketQuote(pair: () => string): ComputedRef<MarketQuote> {
  const wsSymbol = computed(() => toExchangeSymbol(pair()))
  // Lists know less of a coin than its own page shows.
  useLiveQuotes(() => (wsSymbol.value ? [wsSymbol.value] : []), { askEvery: 15_000, askFirst: true })
  return computed(() => getQuote(wsSymbol.value))
}
