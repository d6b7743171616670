import { expect, test } from 'vitest'
import type { KlineBar } from '@/market/candle'
import { createEmptyQuote } from '@/market/quote'
import { aggregateKlineBars, currentBucket, klineBucketStart, summarize, withLivePrice } from './bars'
import type { PeriodName } from './periods'

const at = (text: string) => Date.parse(`${text}Z`) / 1000
const bar = (time: number, close: number, volume = 1): KlineBar => ({
  time,
  open: close,
  high: close + 1,
  low: close - 1,
  close,
  volume,
})

test.each<[string, PeriodName, string]>([
  ['2024-01-01T00:00', '2d', '2023-12-31T00:00'],
  ['2024-01-01T00:00', '3d', '2023-12-31T00:00'],
  ['2024-01-01T00:00', '5d', '2023-12-29T00:00'],
  ['2024-02-29T23:59', '1M', '2024-02-01T00:00'],
  ['2024-03-31T00:00', '3M', '2024-01-01T00:00'],
  ['2024-04-01T00:00', '3M', '2024-04-01T00:00'],
  ['2024-04-01T13:59', '6h', '2024-04-01T12:00'],
])('%s lies in the %s bar of %s', (time, period, start) =>
  expect(klineBucketStart(at(time), period)).toBe(at(start)),
)

test('longer bars are put together from shorter ones', () => {
  const hours = ['00:00', '01:00', '02:00'].map((hour, i) => bar(at(`2024-01-01T${hour}`), 10 + i, 2))
  expect(aggregateKlineBars(hours, '2h')).toEqual([
    { time: hours[0]!.time, open: 10, high: 12, low: 9, close: 11, volume: 4 },
    hours[2],
  ])
  expect(aggregateKlineBars(hours, '1h')).toBe(hours)
})

test('the newest bar follows the price, and the next one begins when its time is over', () => {
  const start = at('2024-01-01T00:00')
  const bars = [bar(start, 10)]
  const live = (price: number, now: number, period: PeriodName = '1m') =>
    withLivePrice(bars, price, currentBucket(bars[0]!, start + now, period), period)
  expect(live(15, 59)).toEqual([{ ...bars[0], close: 15, high: 15 }])
  expect(live(10, 59)).toBe(bars)
  expect(live(0, 59)).toBe(bars)
  const next = { time: start + 60, open: 15, high: 15, low: 15, close: 15, volume: 0 }
  expect(live(15, 60)).toEqual([bars[0], next])
  // Of several missing bars, none is made up.
  expect(live(15, 120)).toBe(bars)
  // A week that began on a Monday isn't over on Thursday.
  expect(live(15, 3 * 86_400 + 1, '1w')).toHaveLength(1)
  expect(live(15, 31 * 86_400, '1M')).toHaveLength(2)
})

test('without a quote, the day is that of 24 hours of bars, or unknown', () => {
  const now = at('2024-01-03T00:00')
  const bars = Array.from({ length: 100 }, (_, i) => bar(now - (99 - i) * 1800, 100 + i))
  const quote = createEmptyQuote('BTCUSDT')
  expect(summarize(quote, 210, bars, now)).toMatchObject({
    changePercent: ((210 - 152) / 152) * 100,
    trend: 'is-up',
    high24: 210,
    low24: 151,
    volumeBase: 48,
  })
  const unknown = { changePercent: null, trend: 'is-flat', high24: 0, low24: 0, volumeBase: 0 }
  expect(summarize(quote, 210, bars.slice(60), now)).toMatchObject(unknown)
  expect(summarize({ ...quote, changePercent: 0, high24: 300 }, 210, bars, now)).toMatchObject({
    changePercent: 0,
    high24: 300,
  })
})
