import { bitgetMarketApi } from '@/api/bitgetMarket'
import { fieldsOf, readNumber } from '@/api/fields'
import { marketApi } from '@/api/market'
import { hasValue, isPlainObject, unwrapData, unwrapList } from '@/api/reply'
import { INTERVALS, type KlineInterval } from './interval'
import { toExchangeSymbol } from './pair'
import { isBitgetMarket } from './venue'

export interface KlineBar {
  /** Start, in seconds since 1970 in UTC. */
  time: number
  open: number
  high: number
  low: number
  close: number
  volume: number
}

const WRAPPERS = ['k', 'kline', 'candle', 'd', 'data']
const TIMES = ['t', 'T', 'time', 'startTime', 'openTime']
const FIGURES = [TIMES, ['o', 'open'], ['h', 'high'], ['l', 'low'], ['c', 'close'], ['v', 'volume']]

/** Reads a candle: a list of time, open, high, low, close and volume, or a record of them. Null without a time. */
export function normalizeCandle(value: unknown): KlineBar | null {
  const record = isPlainObject(value) ? value : {}
  const wrapped = WRAPPERS.find((name) => typeof record[name] === 'object' && record[name] !== null)
  const candle = wrapped ? record[wrapped] : value
  const fields = (candle ?? {}) as Record<string, unknown>
  // `fieldsOf` is too slow for hundreds of candles at once.
  const given = Array.isArray(candle)
    ? candle
    : FIGURES.map((names) => fields[names.find((name) => hasValue(fields[name])) ?? ''])
  const [at = 0, open = 0, high, low, close = open, volume = 0] = given.map(readNumber)
  const time = Math.floor(at > 1e12 ? at / 1000 : at)
  if (time <= 0) return null
  const end = close || open
  return {
    time,
    open,
    high: Math.max(high || open, open, end),
    low: Math.min(low || open, open, end),
    close: end,
    volume,
  }
}

export interface KlineCandles {
  /** The oldest first. */
  bars: KlineBar[]
  /** The bar in progress, when the service sends it separately. */
  forming: KlineBar | null
  /** Whether there are older ones; null when the service doesn't say. */
  hasMore: boolean | null
}

interface Wanted {
  limit: number
  /** Only bars before this one. */
  beforeTime?: number
}

/** Rejects when the service gives no answer. */
export async function requestKlineCandles(
  pair: string,
  interval: KlineInterval,
  { limit, beforeTime }: Wanted,
): Promise<KlineCandles> {
  const query = { symbol: toExchangeSymbol(pair), granularity: INTERVALS[interval].granularity, limit }
  const reply = await (isBitgetMarket()
    ? bitgetMarketApi.getCandles({ ...query, before_time: beforeTime })
    : // This one gives the bar at the named second too.
      marketApi.getCandles({ ...query, end_time: beforeTime && beforeTime - 1 }))

  const data = unwrapData(reply)
  const field = fieldsOf(data)
  const rows = isPlainObject(data) && Array.isArray(data.candles) ? data.candles : unwrapList(reply)
  const bars = rows
    .map(normalizeCandle)
    .filter((bar) => bar !== null)
    .sort((a, b) => a.time - b.time)
  const hasMore = field.value('has_more')
  return {
    bars: bars.slice(-limit),
    forming: normalizeCandle(field.value('forming')),
    hasMore: typeof hasMore === 'boolean' ? hasMore : null,
  }
}

/** Merges two lists by time. For bars with the same start, the second list wins. */
export function mergeBars(before: readonly KlineBar[], after: readonly KlineBar[]): KlineBar[] {
  const last = before.at(-1)
  const [first] = after
  if (!last || !first) return [...(last ? before : after)]
  if (last.time < first.time) return [...before, ...after]
  if (last.time === first.time) return [...before.slice(0, -1), ...after]
  const byTime = new Map([...before, ...after].map((bar) => [bar.time, bar]))
  return [...byTime.values()].sort((a, b) => a.time - b.time)
}
