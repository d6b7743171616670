/*
 * Checks layOutBars with signed day values, comparing the zero line and each bar's bottom and
 * height in percent, rounded to two decimals.
 */
import { expect, test } from 'vitest'
import { layOutBars } from './dayBars'

const rounded = (value: number) => Number(value.toFixed(2))

const layOut = (...values: number[]) => {
  const { zero, bars } = layOutBars(values.map((value, day) => ({ date: `2026-01-0${day + 1}`, value })))
  return [rounded(zero), ...bars.map(({ bottom, height }) => [rounded(bottom), rounded(height)])]
}

test.each([
  ['a gain and a loss', [10, -5], [33.33, [33.33, 66.67], [0, 33.33]]],
  ['only gains', [2, 4], [0, [0, 50], [0, 100]]],
  ['only losses', [-2, -4], [100, [50, 50], [0, 100]]],
  ['days of nothing', [0, 0], [0, [0, 0], [0, 0]]],
  ['a tiny gain', [0.01, 100], [0, [0, 3.2], [0, 100]]],
  ['a tiny loss beside a large gain', [1000, -0.01], [3.2, [3.2, 96.8], [0, 3.2]]],
  ['a tiny gain beside a large loss', [0.01, -1000], [96.8, [96.8, 3.2], [0, 96.8]]],
])('%s: the bars stay inside the plot', (_, values, expected) => expect(layOut(...values)).toEqual(expected))
