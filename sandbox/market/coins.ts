import { COINS } from '../data/coins.ts'
import { seedOf } from '../random.ts'
import {
  barBetween,
  barsBefore,
  barStart,
  DAY,
  HOUR,
  MINUTE,
  priceAt,
  WEEK,
  type Bar,
  type Series,
} from './series.ts'

export interface Coin {
  /** "BTC" */
  symbol: string
  /** "BTCUSDT": its name in tickers, candles and channels. */
  pair: string
  name: string
  colour: string
  rank: number
  series: Series
}

export const coins: Coin[] = COINS.map(([symbol, name, price, restless, turnover, colour], i) => ({
  symbol,
  pair: `${symbol}USDT`,
  name,
  colour,
  rank: i + 1,
  series: { seed: seedOf(symbol), base: price, restless, weeklyVolume: (turnover * 7e6) / price },
}))

const byName = new Map(coins.flatMap((coin) => [[coin.symbol, coin] as const, [coin.pair, coin] as const]))

/** Finds a coin by "BTC", "BTCUSDT" or "BTC/USDT", in any letter case. */
export const findCoin = (name: string) => byName.get(name.toUpperCase().replace(/[^A-Z0-9]/g, ''))

export const nowSeconds = () => Math.floor(Date.now() / 1000)

/** Prices are quoted with more digits the smaller they are. */
export function roundPrice(price: number): number {
  const step = [10_000, 1000, 10, 1, 0.1, 0.01].findIndex((limit) => price >= limit)
  return Number(price.toFixed(step < 0 ? 8 : step + 2))
}

export const priceOf = (coin: Coin, time = nowSeconds()) => roundPrice(priceAt(coin.series, time))

/** The last 24 hours of a coin, up to this second. */
export function quoteOf(coin: Coin, now = nowSeconds()) {
  const day = barBetween(coin.series, now + 1 - DAY, now + 1)
  const last = roundPrice(day.close)
  const open = roundPrice(day.open)
  return {
    last_price: last,
    change_pct_24h: Number((((last - open) / open) * 100).toFixed(2)),
    high_24h: roundPrice(day.high),
    low_24h: roundPrice(day.low),
    open_24h: open,
    volume: Number(day.volume.toFixed(3)),
    volume_24h_quote: Math.round((day.volume * (day.high + day.low + day.close)) / 3),
  }
}

/** What tickers contain, in replies and over the socket. */
export const tickerOf = (coin: Coin, now = nowSeconds()) => {
  const quote = quoteOf(coin, now)
  return { symbol: coin.pair, ...quote, prev_close: quote.open_24h }
}

/**
 * The lengths of bars that the service has, by their names in requests. Hours, days and weeks may be in either letter
 * case.
 */
const GRANULARITIES: Record<string, number> = {
  '1m': MINUTE,
  '5m': 5 * MINUTE,
  '15m': 15 * MINUTE,
  '30m': 30 * MINUTE,
  '1h': HOUR,
  '4h': 4 * HOUR,
  '1d': DAY,
  '1w': WEEK,
}

export const barLength = (name: string): number | undefined => GRANULARITIES[name.toLowerCase()]

const candleOf = (bar: Bar) => ({
  time: bar.time,
  open: roundPrice(bar.open),
  high: roundPrice(bar.high),
  low: roundPrice(bar.low),
  close: roundPrice(bar.close),
  volume: Number(bar.volume.toPrecision(9)),
})

/** The bar in progress, up to now. */
export const formingCandle = (coin: Coin, length: number, now: number) =>
  candleOf(barBetween(coin.series, barStart(now, length), now + 1))

/** Complete bars that began before a given time and have ended by now. */
export function closedCandles(coin: Coin, length: number, before: number, limit: number, now: number) {
  return barsBefore(coin.series, length, Math.min(before, barStart(now, length)), limit).map(candleOf)
}
