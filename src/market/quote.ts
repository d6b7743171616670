import { fieldsOf, readNumber } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { steadyNow } from '@/platform/steadyClock'
import type { CoinTicker } from './coin'
import { cleanMarketSymbol } from './pair'

/** The last 24 hours of a pair. 0 stands for a figure that isn't known. */
export interface MarketQuote {
  /** Such as BTCUSDT. */
  wsSymbol: string
  lastPrice: number
  /** When the price arrived, in ms. */
  pricedAt: number
  /** When the exchange last said anything about the pair, in ms: the price was still valid then. */
  heardAt: number
  /** 1.5 is +1.5 %; null when it isn't known. */
  changePercent: number | null
  high24: number
  low24: number
  volume24Base: number
  volume24Quote: number
}

export const createEmptyQuote = (wsSymbol: string): MarketQuote => ({
  wsSymbol,
  lastPrice: 0,
  pricedAt: 0,
  heardAt: 0,
  changePercent: null,
  high24: 0,
  low24: 0,
  volume24Base: 0,
  volume24Quote: 0,
})

const PERCENTS = ['change_pct_24h', 'change_percent', 'priceChangePercent', 'percent']

/**
 * Reads a ticker, flat or wrapped in another record; null without a symbol. The socket gives the change in percent
 * or not at all. Replies may also give it as a ratio, or only the opening price to compute it from.
 */
export function normalizeTicker(payload: unknown, source: 'socket' | 'reply'): MarketQuote | null {
  const outer = fieldsOf(payload)
  const inner = fieldsOf(innerRecord(payload))
  const wsSymbol = cleanMarketSymbol(
    outer.value('s', 'symbol', 'ws_symbol', 'pair') ?? inner.value('s', 'symbol'),
  )
  if (!wsSymbol) return null

  const number = (...names: string[]) => readNumber(inner.value(...names) ?? outer.value(...names))
  const lastPrice = number('c', 'last_price', 'price', 'close', 'last') ?? 0
  let changePercent = number(...PERCENTS) ?? null
  if (source === 'reply') {
    const ratio = number('P', 'r')
    const first =
      number('o', 'open', 'open24', 'open_24h') || number('x', 'prev_close', 'prevClosePrice') || 0
    // Some replies give percent here: as a ratio, it would be a change of more than 100 %.
    if (ratio !== undefined) changePercent = Math.abs(ratio) > 1 ? ratio : ratio * 100
    else if (changePercent === null && first > 0 && lastPrice > 0) {
      changePercent = ((lastPrice - first) / first) * 100
    }
  }
  return {
    wsSymbol,
    lastPrice,
    pricedAt: steadyNow(),
    heardAt: steadyNow(),
    changePercent,
    high24: number('h', 'high', 'high24', 'high_24h', 'maxPrice') ?? 0,
    low24: number('l', 'low', 'low24', 'low_24h', 'minPrice') ?? 0,
    volume24Base: number('v', 'volume', 'baseVolume') ?? 0,
    volume24Quote: number('q', 'quoteVolume', 'volume24Quote', 'volume_24h_quote', 'turnover') ?? 0,
  }
}

function innerRecord(payload: unknown): unknown {
  if (!isPlainObject(payload)) return payload
  const { d, data, tick, ticker } = payload
  const candidates = [Array.isArray(d) ? d[0] : d, Array.isArray(data) ? data[0] : data, tick, ticker]
  return candidates.find(isPlainObject) ?? payload
}

export const quoteOfCoin = (coin: CoinTicker): MarketQuote => ({
  ...createEmptyQuote(coin.wsSymbol),
  lastPrice: coin.lastPrice ?? 0,
  pricedAt: steadyNow(),
  heardAt: steadyNow(),
  changePercent: coin.changePercent,
  high24: coin.high24 ?? 0,
  low24: coin.low24 ?? 0,
  volume24Quote: coin.volume24Quote ?? 0,
})

/** Updates a quote; figures that the newer one lacks stay. */
export function mergeTicker(held: MarketQuote, incoming: MarketQuote): MarketQuote {
  const newer = (name: Exclude<keyof MarketQuote, 'wsSymbol' | 'pricedAt' | 'heardAt' | 'changePercent'>) =>
    incoming[name] > 0 ? incoming[name] : held[name]
  return {
    wsSymbol: incoming.wsSymbol,
    lastPrice: newer('lastPrice'),
    pricedAt: incoming.lastPrice > 0 ? incoming.pricedAt : held.pricedAt,
    heardAt: incoming.heardAt,
    changePercent: incoming.changePercent ?? held.changePercent,
    high24: newer('high24'),
    low24: newer('low24'),
    volume24Base: newer('volume24Base'),
    volume24Quote: newer('volume24Quote'),
  }
}
