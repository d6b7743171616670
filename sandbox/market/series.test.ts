/*
 * Checks bars and prices of one made-up series from several sides: shorter bars must add up to the
 * longer one, a second's price must agree with the bar that ends on it, and history must begin at
 * MARKET_START. Expected values come from the same functions asked in another way, so no price is
 * written down here.
 */
import { expect, test } from 'vitest'
import { barBetween, barsBefore, DAY, HOUR, MARKET_START, MINUTE, priceAt, WEEK, type Bar } from './series.ts'

const series = { seed: 42, base: 68000, restless: 0.05, weeklyVolume: 1e5 }
const noon = Date.UTC(2026, 5, 10, 12) / 1000

function together(bars: Bar[]): Bar {
  return {
    time: bars[0].time,
    open: bars[0].open,
    high: Math.max(...bars.map((bar) => bar.high)),
    low: Math.min(...bars.map((bar) => bar.low)),
    close: bars[bars.length - 1].close,
    volume: bars.reduce((sum, bar) => sum + bar.volume, 0),
  }
}

test.each([
  ['minutes make up the hour', MINUTE, HOUR],
  ['quarters make up the four hours', 15 * MINUTE, 4 * HOUR],
  ['half hours make up the day', 30 * MINUTE, DAY],
  ['days make up the week', DAY, WEEK],
])('%s', (_, short, long) => {
  const [whole] = barsBefore(series, long, noon, 1)
  // Splitting hands the longer bar's prices down unchanged, so they must match exactly. Volumes
  // are scaled and summed as floating-point numbers, so they only come close.
  const { volume, ...prices } = together(barsBefore(series, short, whole.time + long, long / short))
  expect(whole).toMatchObject(prices)
  expect(whole.volume).toBeCloseTo(volume, 4)
})

test('the price of a second is where the bar that ends with it closes, and it moves', () => {
  const prices = Array.from({ length: 60 }, (_, i) => priceAt(series, noon + i))
  expect(barBetween(series, noon, noon + 31).close).toBe(prices[30])
  expect(new Set(prices.map((price) => price.toFixed(2))).size).toBeGreaterThan(50)
  // The copy is a new key for the caches, so its price is computed afresh and must depend on the
  // values alone.
  expect(priceAt({ ...series }, noon)).toBe(prices[0])
})

test('bars follow each other without a gap, and none is older than the market', () => {
  // Asks for 100 days where only 30 exist.
  const bars = barsBefore(series, DAY, MARKET_START + 30 * DAY, 100)
  expect(bars.map((bar) => bar.time)).toEqual(Array.from({ length: 30 }, (_, i) => MARKET_START + i * DAY))
  expect(bars.slice(1).map((bar) => bar.open)).toEqual(bars.slice(0, -1).map((bar) => bar.close))
  for (const bar of bars) {
    expect(bar.low).toBeLessThanOrEqual(Math.min(bar.open, bar.close))
    expect(bar.high).toBeGreaterThanOrEqual(Math.max(bar.open, bar.close))
  }
})
