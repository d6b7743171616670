import type { CoinTicker } from './coin'
import { pairFromExchangeSymbol } from './pair'
import { formatChangePercent, trendClass, type Trend } from './priceText'
import { createEmptyQuote } from './quote'
import { getQuote } from './quotes'

/**
 * A coin as lists show it. The last three are live: read them in a component of the row's own, and a new price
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
  readonly change: string
  readonly trend: Trend
}

/** The row shows new prices only while it is seen. */
export function toMarketRow(coin: CoinTicker, isSeen = () => true): MarketRow {
  let shown = createEmptyQuote(coin.wsSymbol)
  const quote = () => (isSeen() ? (shown = getQuote(coin.wsSymbol)) : shown)
  return {
    id: coin.id,
    pair: pairFromExchangeSymbol(coin.wsSymbol, coin.quoteSymbol) || coin.pair,
    baseSymbol: coin.symbol,
    quoteSymbol: coin.quoteSymbol,
    name: coin.name,
    icon: coin.image,
    get priceValue() {
      return quote().lastPrice
    },
    get change() {
      return formatChangePercent(quote().changePercent)
    },
    get trend() {
      return trendClass(quote().changePercent)
    },
  }
}
