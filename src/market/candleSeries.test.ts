/*
 * Runs `CandleSeries` against mocked market APIs and a mocked live feed, on fake timers. A test
 * queues an answer, starts `follow()`, pushes candles through the captured `live` handlers, lets
 * the promises settle and then compares the closes. The series, its handlers and `stop` are shared
 * variables, so a test has to set `stop` before it ends, because the cleanup calls it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useExchangeStore } from '@/session/venue'
import { bitgetMarketApi } from '@/api/bitgetMarket'
import { marketApi } from '@/api/market'
import type { KlineBar } from './candle'
import { CandleSeries } from './candleSeries'
import { joinLiveCandles } from './liveCandles'

vi.mock('@/api/market')
vi.mock('@/api/bitgetMarket')
vi.mock('./liveCandles')

const MINUTE = 60
/**
 * A multiple of 60, so bars start on whole minutes.
 */
const START = 1_700_000_040
/**
 * The close defaults to the index, so a list of closes shows which bars are held. A fraction such
 * as 2.5 marks an unfinished or live state of bar 2.
 */
const bar = (index: number, close = index): KlineBar => ({
  time: START + index * MINUTE,
  open: close,
  high: close,
  low: close,
  close,
  volume: 1,
})
/**
 * Both ends are included: 3 to 5 gives three bars.
 */
const barsFrom = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => bar(from + i))
const answer = (candles: KlineBar[], hasMore = true) => ({ data: { candles, has_more: hasMore } })

const getCandles = vi.mocked(marketApi.getCandles)
let series: CandleSeries
let live: Parameters<typeof joinLiveCandles>[2]
let stop: () => void

const closes = () => series.bars.value.map(({ close }) => close)
/**
 * Lets the mocked answers be applied without moving the clock, so the 30-second check doesn't
 * fire.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  useExchangeStore().setVenue('weex')
  // Drops unused queued answers and the call count, which would otherwise leak into the next test.
  getCandles.mockReset()
  vi.mocked(joinLiveCandles).mockImplementation((_pair, _interval, handlers) => {
    live = handlers
    return () => {}
  })
  series = new CandleSeries('BTC/USDT', '1m')
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

test('a bar that was left half finished gives way to the whole one', async () => {
  getCandles.mockResolvedValueOnce(answer([bar(0), bar(1, 1.5)]))
  stop = series.follow()
  await settle()
  stop()
  getCandles.mockResolvedValueOnce(answer(barsFrom(0, 3)))
  stop = series.follow()
  expect(closes()).toEqual([0, 1.5])
  // The last answer reached only bar 1, so live bar 3 triggers a request and waits for it. The
  // answer then mends 1.5 to 1, and the waiting 3.5 is laid over bar 3.
  live.onCandle(bar(3, 3.5), null)
  await settle()
  expect(closes()).toEqual([0, 1, 2, 3.5])
})

test('a connection that comes back leaves no hole and no half bar', async () => {
  getCandles.mockResolvedValueOnce(answer(barsFrom(0, 2)))
  stop = series.follow()
  await settle()
  live.onCandle(bar(2, 2.5), null)
  expect(closes()).toEqual([0, 1, 2.5])

  // Asks for nothing by itself; the next live candle does, so the answer can still be queued
  // afterwards.
  live.onGap()
  getCandles.mockResolvedValueOnce(answer(barsFrom(1, 5)))
  live.onCandle(bar(5, 5.5), null)
  expect(closes()).toEqual([0, 1, 2.5])
  await settle()
  // Bar 0 lies before the answer and is kept, while 2.5 gives way to the finished 2.
  expect(closes()).toEqual([0, 1, 2, 3, 4, 5.5])
  await vi.advanceTimersByTimeAsync(120_000)
  expect(getCandles).toHaveBeenCalledTimes(2)
})

test('Bitget tells the bar in progress apart; one whose end it does not tell is asked for', async () => {
  useExchangeStore().setVenue('bitget')
  // Built again because a series fixes its exchange at construction.
  series = new CandleSeries('BTC/USDT', '1m')
  const getBgCandles = vi.mocked(bitgetMarketApi.getCandles)
  getBgCandles.mockResolvedValue({ data: { candles: barsFrom(0, 2), forming: bar(3) } })
  stop = series.follow()
  await settle()
  live.onCandle(null, bar(3, 3.5))
  expect([closes(), series.formingBar.value?.close]).toEqual([[0, 1, 2], 3.5])
  live.onCandle(bar(3, 3.6), bar(4))
  expect([closes(), series.formingBar.value?.close]).toEqual([[0, 1, 2, 3.6], 4])
  expect(getBgCandles).toHaveBeenCalledOnce()

  getBgCandles.mockResolvedValue({ data: { candles: barsFrom(0, 4), forming: bar(5) } })
  // Bar 4 was in progress and bar 5 begins without a final bar 4, so the series asks again.
  live.onCandle(null, bar(5, 5.5))
  await settle()
  expect([closes(), series.formingBar.value?.close]).toEqual([[0, 1, 2, 3, 4], 5.5])
})

test('without live candles the service is asked every half minute', async () => {
  getCandles.mockResolvedValue(answer(barsFrom(0, 2)))
  stop = series.follow()
  await vi.advanceTimersByTimeAsync(61_000)
  // At 0, 30 and 60 seconds.
  expect(getCandles).toHaveBeenCalledTimes(3)
  stop()
  await vi.advanceTimersByTimeAsync(61_000)
  expect(getCandles).toHaveBeenCalledTimes(3)
})

test('a coin that has just been listed is empty until it has bars', async () => {
  getCandles.mockResolvedValueOnce(answer([], false))
  stop = series.follow()
  expect(series.state.value).toBe('loading')
  await settle()
  expect(series.state.value).toBe('empty')
  getCandles.mockResolvedValueOnce(answer(barsFrom(0, 1), false))
  await vi.advanceTimersByTimeAsync(30_000)
  expect(series.state.value).toBe('ready')
})

test('after a long absence the new bars take the place of the old ones', async () => {
  getCandles.mockResolvedValueOnce(answer(barsFrom(0, 2)))
  stop = series.follow()
  await settle()
  stop()
  await vi.advanceTimersByTimeAsync(700 * 60_000)
  getCandles.mockResolvedValueOnce(answer(barsFrom(700, 702)))
  stop = series.follow()
  await settle()
  // Bar 700 starts after the last held bar, 2, so nothing joins up and the old bars are dropped.
  expect(closes()).toEqual([700, 701, 702])
  expect(series.revision.value).toBe(1)
})

test('older bars join in front; a failure is not the end of them', async () => {
  getCandles.mockResolvedValueOnce(answer(barsFrom(5, 6)))
  stop = series.follow()
  await settle()
  getCandles.mockRejectedValueOnce(new Error('offline'))
  await series.loadOlder()
  expect(series.history.value).toBe('failed')

  // Bar 5 comes again and is filtered out, since only bars before the first held one are added.
  getCandles.mockResolvedValueOnce(answer(barsFrom(3, 5)))
  await series.loadOlder()
  expect(getCandles.mock.lastCall![0]).toMatchObject({ end_time: bar(5).time - 1, granularity: '1m' })
  expect(closes()).toEqual([3, 4, 5, 6])
  expect(series.history.value).toBe('open')
  getCandles.mockResolvedValueOnce(answer(barsFrom(2, 2), false))
  await series.loadOlder()
  expect(series.history.value).toBe('ended')
  await series.loadOlder()
  // The fifth request never happens: once the history has ended, `loadOlder` returns at once.
  expect(getCandles).toHaveBeenCalledTimes(4)
})
