import type { CoinTicker } from './coin'
import { pairFromExchangeSymbol } from './pair'
import { formatChangePercent, formatMarketPrice, trendClass, type Trend } from './priceText'
import { getQuote } from './quotes'

/**
 * A coin as lists show it. The last four are live: read them in a component of the row's own, and a new price
 * renders that row alone.
 */
export interface MarketRow {
  id: string
  /** Such as BTC/USDT. */
  pair: string
  baseSymbol: string
  quoteSymbol: string
  /** Such as Bitcoin. */
  name: string
  icon: string
  readonly priceValue: number
  readonly price: string
  readonly change: string
  readonly trend: Trend
}

const rows = new WeakMap<CoinTicker, MarketRow>()

/** The same row for the same coin. */
export function toMarketRow(coin: CoinTicker): MarketRow {
  const held = rows.get(coin)
  if (held) return held
  const quote = () => getQuote(coin.wsSymbol)
  const row: MarketRow = {
    id: coin.id,
    pair: pairFromExchangeSymbol(coin.wsSymbol, coin.quoteSymbol) || coin.pair,
    baseSymbol: coin.symbol,
    quoteSymbol: coin.quoteSymbol,
    name: coin.name,
    icon: coin.image,
    get priceValue() {
      return quote().lastPrice
    },
    get price() {
      return formatMarketPrice(quote().lastPrice)
    },
    get change() {
      return formatChangePercent(quote().changePercent)
    },
    get trend() {
      return trendClass(quote().changePercent)
    },
  }
  rows.set(coin, row)
  return row
}
