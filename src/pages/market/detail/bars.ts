import type { KlineBar } from '@/market/candle'
import type { MarketQuote } from '@/market/quote'
import { trendClass, type Trend } from '@/market/priceText'
import { DAY, periodOf, type PeriodName } from './periods'

/** Start of the bar that a time belongs to, all in seconds. Bars are cut in UTC, as the exchanges do it. */
export function klineBucketStart(time: number, period: PeriodName): number {
  const { months, seconds } = periodOf(period)
  if (!months) return Math.floor(time / seconds) * seconds
  const date = new Date(time * 1000)
  const month = Math.floor(date.getUTCMonth() / months) * months
  return Date.UTC(date.getUTCFullYear(), month) / 1000
}

const isFetchedAsItIs = (period: PeriodName) => periodOf(period).interval === period

/** The service has bars of eight lengths; the others are combined from these. */
export function aggregateKlineBars(bars: readonly KlineBar[], period: PeriodName): readonly KlineBar[] {
  if (isFetchedAsItIs(period)) return bars
  const grouped: KlineBar[] = []
  for (const bar of bars) {
    const time = klineBucketStart(bar.time, period)
    const last = grouped.at(-1)
    if (last?.time !== time) {
      grouped.push({ ...bar, time })
      continue
    }
    last.high = Math.max(last.high, bar.high)
    last.low = Math.min(last.low, bar.low)
    last.close = bar.close
    last.volume += bar.volume
  }
  return grouped
}

/** Start of the bar in progress. Fetched bars keep the exchange's own start: weeks begin on Monday. */
export function currentBucket(last: KlineBar, now: number, period: PeriodName): number {
  if (!isFetchedAsItIs(period)) return klineBucketStart(now, period)
  const { seconds } = periodOf(period)
  return last.time + Math.max(0, Math.floor((now - last.time) / seconds)) * seconds
}

function nextBucket(time: number, period: PeriodName): number {
  const { months, seconds } = periodOf(period)
  if (!months) return time + seconds
  const date = new Date(time * 1000)
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + months) / 1000
}

/** A bar in which the price has not moved yet. */
export const flatBar = (time: number, price: number): KlineBar => ({
  time,
  open: price,
  high: price,
  low: price,
  close: price,
  volume: 0,
})

/** Updates the newest bar with the live price, or begins the next one. */
export function withLivePrice(
  bars: readonly KlineBar[],
  price: number,
  current: number,
  period: PeriodName,
): readonly KlineBar[] {
  const last = bars.at(-1)
  if (!last || !price || current < last.time) return bars
  if (current === last.time) {
    if (last.close === price) return bars
    const { high, low } = last
    const moved = { ...last, close: price, high: Math.max(high, price), low: Math.min(low, price) }
    return [...bars.slice(0, -1), moved]
  }
  // When several bars are missing, the service has to send them.
  if (current !== nextBucket(last.time, period)) return bars
  return [...bars, flatBar(current, price)]
}

export interface KlineSummary {
  latestPrice: number
  changePercent: number | null
  trend: Trend
  high24: number
  low24: number
  volumeBase: number
  volumeQuote: number
}

/** The last 24 hours, from the quote or else from the bars, if these cover a whole day. 0 means unknown. */
export function summarize(
  quote: MarketQuote,
  latestPrice: number,
  fetched: readonly KlineBar[],
  now: number,
): KlineSummary {
  const isWhole = fetched.length > 0 && fetched[0]!.time <= now - DAY
  const day = isWhole ? fetched.filter((bar) => bar.time > now - DAY) : []
  // Bars of a day or longer can't tell the last 24 hours.
  const bars = day.length > 1 ? day : []
  const [first] = bars
  const changePercent =
    quote.changePercent ?? (first?.open ? ((latestPrice - first.open) / first.open) * 100 : null)
  return {
    latestPrice,
    changePercent,
    trend: trendClass(changePercent),
    high24: quote.high24 || (first ? Math.max(latestPrice, ...bars.map((bar) => bar.high)) : 0),
    low24: quote.low24 || (first ? Math.min(latestPrice, ...bars.map((bar) => bar.low)) : 0),
    volumeBase: quote.volume24Base || bars.reduce((sum, bar) => sum + bar.volume, 0),
    volumeQuote: quote.volume24Quote || bars.reduce((sum, bar) => sum + bar.volume * bar.close, 0),
  }
}
