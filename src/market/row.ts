import type { CoinTicker } from './coin'
import { pairFromExchangeSymbol } from './pair'
import { listPricesAreOld } from './priceAge'
import { formatChangePercent, trendClass, type Trend } from './priceText'
import { getQuote } from './quotes'

/** A coin in a list. The last three are live, so each row reads them in a component of its own. */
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

export function toMarketRow(coin: CoinTicker): MarketRow {
  const quote = () => getQuote(coin.wsSymbol)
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
      return listPricesAreOld.value ? 'is-flat' : trendClass(quote().changePercent)
    },
  }
}
