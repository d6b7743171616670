import { expect, test } from 'vitest'
import type { KlineBar } from '@/market/candle'
import { bollingerBands, exponentialAverage, macdOf, movingAverage } from './indicators'
import { linesOf } from './lines'

const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1)
const firstValue = (values: (number | null)[]) => values.findIndex((value) => value !== null)

test('a steady rise has a steady MACD', () => {
  const { dif, dea, macd } = macdOf(upTo(40))
  expect([dif, dea, macd].map(firstValue)).toEqual([25, 33, 33])
  for (const [values, expected] of [
    [dif, 7],
    [dea, 7],
    [macd, 0],
  ] as const) {
    for (const value of values.slice(firstValue(values))) expect(value).toBeCloseTo(expected, 9)
  }
})

test('bands stand two deviations from the mean', () => {
  const { upper, mid, lower } = bollingerBands(upTo(20))
  expect(firstValue(mid)).toBe(19)
  expect([upper, mid, lower].map((values) => Number(values[19]!.toFixed(4)))).toEqual([
    22.0326, 10.5, -1.0326,
  ])
})

test('both averages begin alike and go apart', () => {
  const values = [1, 2, 3, 4, 10, 20]
  const [plain, weighted] = [movingAverage(values, 5), exponentialAverage(values, 5)]
  expect(plain.slice(3)).toEqual([null, 4, 7.8])
  expect(weighted.slice(3)).toEqual([null, 4, 4 + 16 / 3])
})

test('a bar in progress has its volume but no averages', () => {
  const bars = upTo(30).map((close): KlineBar => ({
    time: close,
    open: 1,
    high: 40,
    low: 1,
    close,
    volume: close,
  }))
  const { main, lower } = linesOf('MA', bars, true)
  expect([...main, ...lower].map(({ name, values }) => [name, values.length, values.at(-1)])).toEqual([
    ['MA5', 30, null],
    ['MA10', 30, null],
    ['MA20', 30, null],
    ['VOL', 30, 30],
    ['MA5', 30, null],
    ['MA10', 30, null],
  ])
  expect(linesOf('MACD', bars, false).main).toEqual([])
})
