/*
 * Checks how little the engine is told when data changes: nothing, single points through `update`,
 * or the whole part through `setData`. `feed` plays one change against a fake engine and returns
 * what reached it. The points are compared by content, so freshly built but equal bars count as
 * unchanged.
 */
import { expect, test, vi } from 'vitest'
import { feedSeries, type EngineSeries } from './series'
import type { Candle, ChartSeries } from './value'

const bar = (close: number): Candle => ({ open: 10, high: 20, low: 5, close })
/**
 * What a bar should become for the engine, apart from its time; a close equal to the open of 10
 * counts as rising.
 */
const drawn = (close: number) => ({ from: 10, to: close, high: 20, low: 5, rises: close >= 10 })
const candles = (...closes: number[]) => ({ kind: 'candles', bars: closes.map(bar) }) as const
const volume = (...values: number[]) => ({ kind: 'columns', name: '', values, tone: 'candle' }) as const
const line = (...values: (number | null)[]) => ({ kind: 'line', name: '', values, color: 'gold' }) as const

const count = (series: ChartSeries) => (series.kind === 'candles' ? series.bars : series.values).length

/** What the engine is told when one value follows another: all points, or the given ones alone. */
function feed(before: ChartSeries, after: ChartSeries, bars: readonly Candle[], start = 0) {
  const engine = { setData: vi.fn<(items: unknown[]) => void>(), update: vi.fn<(item: unknown) => void>() }
  // Ends are inclusive, so three points from 0 end at 2.
  const held = { series: before, part: { start, end: count(before) - 1 } }
  const part = { start, end: count(after) - 1 }
  feedSeries(engine as unknown as EngineSeries, after, part, held, bars)
  return { all: engine.setData.mock.lastCall?.[0], some: engine.update.mock.calls.map(([item]) => item) }
}

// A change at the last point held, or one after it, can go through `update`. With no difference
// the first change lies behind the end, and the loop sends nothing.
test('a live price moves the newest candle alone, and a new bar joins at the end', () => {
  const { bars } = candles(11, 12, 14)
  expect(feed(candles(11, 12, 13), candles(11, 12, 14), bars)).toEqual({
    all: undefined,
    some: [{ time: 2, ...drawn(14) }],
  })
  expect(feed(candles(11, 12), candles(11, 12, 14), bars).some).toEqual([{ time: 2, ...drawn(14) }])
  expect(feed(candles(11, 12, 14), candles(11, 12, 14), bars).some).toEqual([])
})

test('an older change gives the whole part anew, and one outside the part nothing', () => {
  const { bars } = candles(11, 15, 14)
  // Point 1 lies before the newest one held, so all three are set again.
  expect(feed(candles(11, 12, 14), candles(11, 15, 14), bars).all).toHaveLength(3)
  // Comparing starts at index 2, so the change at 1 is not seen.
  expect(feed(candles(11, 12, 14), candles(11, 15, 14), bars, 2)).toEqual({ all: undefined, some: [] })
})

// For columns the newest point is sent again even when its value is equal, because its colour
// comes from the candle: a close of 9 is below the open of 10.
test('a column turns red with its candle, though its volume stays', () => {
  expect(feed(volume(5, 6), volume(5, 6), candles(11, 9).bars).some).toEqual([
    { time: 1, from: 0, to: 6, high: 6, low: 0, rises: false },
  ])
})

// The 3 closes a gap, which changes point 0 as well, so updating from index 1 would not do. Point
// 0 turns transparent to hide the connection across the gap; point 2 keeps its colour, as no value
// follows it.
test('a line has a gap where values are missing, not where they have yet to come', () => {
  expect(feed(line(1), line(1, null, 3, null), []).all).toEqual([
    { time: 0, value: 1, color: 'transparent' },
    { time: 1 },
    { time: 2, value: 3 },
    { time: 3 },
  ])
})
