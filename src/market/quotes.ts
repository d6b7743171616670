import { shallowRef, type ShallowRef } from 'vue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { marketApi } from '@/api/market'
import { unwrapList } from '@/api/reply'
import { steadyNow } from '@/platform/steadyClock'
import { createEmptyQuote, mergeTicker, normalizeTicker, type MarketQuote } from './quote'
import { isBitgetMarket, venueState } from './venue'

/** New prices are collected and shown together, at most this often. */
const SHOW_EVERY_MS = 200
/** For this long, a reply doesn't replace a price that came from the socket. */
const LIVE_FOR_MS = 30_000
const SYMBOLS_A_CALL = 50

interface Entry {
  quote: ShallowRef<MarketQuote>
  tickedAt: number
}

/** One observable quote per pair, so that a new price updates only what shows that pair. */
class QuoteStore {
  readonly #entries = new Map<string, Entry>()
  /** Messages since the last update of the screen, merged by channel. */
  readonly #live = new Map<string, object>()
  /** When the exchange last said anything about any pair, in ms; 0 before that. */
  heardAt = 0

  get(wsSymbol: string): MarketQuote {
    return this.#entry(wsSymbol).quote.value
  }

  /** Takes a ticker from the socket. Several for one pair are merged and read once. */
  tick(channel: string, payload: object): void {
    if (this.#live.size === 0) setTimeout(() => this.#readLive(), SHOW_EVERY_MS)
    this.#live.set(channel, { ...this.#live.get(channel), ...payload })
  }

  /** Takes figures from a reply, which may be older than the last live price. */
  take(quote: MarketQuote): void {
    const entry = this.#entry(quote.wsSymbol)
    this.heardAt = quote.heardAt
    const isLive = quote.heardAt - entry.tickedAt < LIVE_FOR_MS
    entry.quote.value = mergeTicker(entry.quote.value, isLive ? { ...quote, lastPrice: 0 } : quote)
  }

  isOlderThan(age: number, wsSymbol: string): boolean {
    const { changePercent, heardAt } = this.get(wsSymbol)
    return changePercent === null || steadyNow() - heardAt >= age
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
      this.heardAt = entry.tickedAt = ticker.heardAt
    }
    this.#live.clear()
  }

  #entry(wsSymbol: string): Entry {
    let entry = this.#entries.get(wsSymbol)
    if (!entry) {
      entry = { quote: shallowRef(createEmptyQuote(wsSymbol)), tickedAt: 0 }
      this.#entries.set(wsSymbol, entry)
    }
    return entry
  }
}

export const marketQuotes = venueState(() => new QuoteStore())

/** The quote of an exchange symbol such as BTCUSDT; an empty one while none is known. */
export const getQuote = (wsSymbol: string): MarketQuote => marketQuotes().get(wsSymbol)

/** Loads the quotes that are older than `age` ms. When that fails, the old ones stay. */
export async function refreshQuotes(wsSymbols: readonly string[], age: number): Promise<void> {
  const quotes = marketQuotes()
  const api = isBitgetMarket() ? bitgetMarketApi : marketApi
  const wanted = wsSymbols.filter((symbol) => symbol && quotes.isOlderThan(age, symbol))
  try {
    for (let start = 0; start < wanted.length; start += SYMBOLS_A_CALL) {
      const symbols = wanted.slice(start, start + SYMBOLS_A_CALL)
      for (const row of unwrapList(await api.getTickers({ symbols }))) {
        // A reply for a single symbol may leave the symbol out.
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
