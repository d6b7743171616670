import { shallowRef, type ShallowRef } from 'vue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { marketApi } from '@/api/market'
import { unwrapList } from '@/api/reply'
import { createEmptyQuote, mergeTicker, normalizeTicker, type MarketQuote } from './quote'
import { isBitgetMarket, venueState } from './venue'

/** Live prices reach the screen at most so often, however many come. */
const SHOW_EVERY = 200
/** So long a live price is newer than any reply of the service. */
const LIVE_FOR = 30_000
const SYMBOLS_A_CALL = 50

interface Entry {
  quote: ShallowRef<MarketQuote>
  heardAt: number
  tickedAt: number
}

/** One observable quote for each pair: a new price concerns only who shows that pair. */
class QuoteStore {
  readonly #entries = new Map<string, Entry>()
  /** What the socket has said since the screen changed last, by channel. */
  readonly #live = new Map<string, object>()

  get(wsSymbol: string): MarketQuote {
    return this.#entry(wsSymbol).quote.value
  }

  /** Takes a price from the socket. Of many for one pair, the sum of what they say is read, once. */
  tick(channel: string, payload: object): void {
    if (this.#live.size === 0) setTimeout(() => this.#readLive(), SHOW_EVERY)
    this.#live.set(channel, { ...this.#live.get(channel), ...payload })
  }

  /** Figures from a reply, which may be older than the last live price. */
  take(quote: MarketQuote): void {
    const entry = this.#entry(quote.wsSymbol)
    entry.heardAt = Date.now()
    const isLive = entry.heardAt - entry.tickedAt < LIVE_FOR
    entry.quote.value = mergeTicker(entry.quote.value, isLive ? { ...quote, lastPrice: 0 } : quote)
  }

  isOlderThan(age: number, wsSymbol: string): boolean {
    const { heardAt, quote } = this.#entry(wsSymbol)
    return quote.value.changePercent === null || Date.now() - heardAt >= age
  }

  #readLive(): void {
    for (const payload of this.#live.values()) {
      const ticker = normalizeTicker(payload, 'socket')
      if (!ticker) {
        console.warn('[market] a ticker names no pair', payload)
        continue
      }
      const entry = this.#entry(ticker.wsSymbol)
      entry.quote.value = mergeTicker(entry.quote.value, ticker)
      entry.heardAt = entry.tickedAt = Date.now()
    }
    this.#live.clear()
  }

  #entry(wsSymbol: string): Entry {
    let entry = this.#entries.get(wsSymbol)
    if (!entry) {
      entry = { quote: shallowRef(createEmptyQuote(wsSymbol)), heardAt: 0, tickedAt: 0 }
      this.#entries.set(wsSymbol, entry)
    }
    return entry
  }
}

export const marketQuotes = venueState(() => new QuoteStore())

/** The quote of an exchange symbol such as BTCUSDT; an empty one while none is known. */
export const getQuote = (wsSymbol: string): MarketQuote => marketQuotes().get(wsSymbol)

/** Asks for the quotes that nothing has been heard of for so long. What fails stays as it was. */
export async function refreshQuotes(wsSymbols: readonly string[], age: number): Promise<void> {
  const quotes = marketQuotes()
  const api = isBitgetMarket() ? bitgetMarketApi : marketApi
  const wanted = wsSymbols.filter((symbol) => symbol && quotes.isOlderThan(age, symbol))
  try {
    for (let start = 0; start < wanted.length; start += SYMBOLS_A_CALL) {
      const symbols = wanted.slice(start, start + SYMBOLS_A_CALL)
      for (const row of unwrapList(await api.getTickers({ symbols }, { silent: true }))) {
        // Asked for one, the service may leave its name away.
        const quote =
          normalizeTicker(row, 'reply') ??
          (symbols.length === 1 ? normalizeTicker({ ...(row as object), symbol: symbols[0] }, 'reply') : null)
        if (quote) quotes.take(quote)
      }
    }
  } catch (error) {
    console.warn('[market] quotes were not refreshed', error)
  }
}
