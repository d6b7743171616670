/*
 * Makes repeatable sample data for charts: bars that follow one another, a wandering curve and a
 * moving average. The random source is passed on from bar to bar, so the order of its calls is
 * part of the result.
 */
import type { Candle } from '@/charts/value'

export interface SampleBar extends Candle {
  time: number
  volume: number
}

/** The same numbers at every start, so that pictures and measurements can be compared. */
export function randomFrom(seed: number): () => number {
  // A seed of 0 would give 0 forever. The products stay far below 2 ** 53, so they are exact.
  let state = seed
  return () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
}

const cents = (price: number) => Math.round(price * 100) / 100

export function nextBar({ close, time }: Pick<SampleBar, 'close' | 'time'>, random: () => number): SampleBar {
  const swing = close * 0.004
  // Taking off 0.49 instead of 0.5 lets prices rise slightly in the long run.
  const end = cents(close + (random() - 0.49) * swing)
  return {
    time: time + 60,
    open: close,
    close: end,
    high: cents(Math.max(close, end) + random() * swing * 0.5),
    low: cents(Math.min(close, end) - random() * swing * 0.5),
    volume: Math.round(20 + random() ** 3 * 400),
  }
}

export function sampleBars(count: number): SampleBar[] {
  const random = randomFrom(7)
  // The first bar is always made, so a count of 0 still gives one.
  const bars = [nextBar({ close: 67_000, time: 1_767_225_600 }, random)]
  while (bars.length < count) bars.push(nextBar(bars.at(-1)!, random))
  return bars
}

/** A curve that wanders around a slope. */
export function sampleCurve(count: number, slope: number, seed: number): number[] {
  const random = randomFrom(seed)
  let drift = 0
  return Array.from({ length: count }, (_, i) => {
    drift += (random() - 0.5) * Math.abs(slope) * 6
    return cents(i * slope + drift)
  })
}

export function movingAverage(values: readonly number[], length: number): (number | null)[] {
  let sum = 0
  return values.map((value, i) => {
    // Adds the new value and drops the one that leaves the window. For 3, 6, 9, 12 and a length of
    // 3, the sums are 3, 9, 18, 27, which gives null, null, 6, 9.
    sum += value - (i >= length ? values[i - length]! : 0)
    return i < length - 1 ? null : sum / length
  })
}
