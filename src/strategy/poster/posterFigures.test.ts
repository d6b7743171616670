/*
 * Checks how figures from several sources are merged for a poster, earlier sources first.
 */
import { expect, test } from 'vitest'
import { strategyPosterFigures } from './posterFigures'

test('a poster shows each figure from the first source that knows it, and nothing that nobody knows', () => {
  // Null falls through to the next source, but 0 trades is a known figure and stays.
  const figures = strategyPosterFigures(
    { winRate: null, realized: -12.345, trades: 0 },
    { winRate: 62.5, realized: 99, return7d: '3%' },
  )
  expect(figures.map(({ place, value, tone }) => [place, value, tone])).toEqual([
    ['main', '62.50%', undefined],
    ['second', '-12.35 USDT', 'down'],
    ['more', '3%', 'up'],
    ['more', '0', undefined],
  ])
  expect(strategyPosterFigures(undefined)).toEqual([])
})

const labelsOf = (...sources: Parameters<typeof strategyPosterFigures>) =>
  strategyPosterFigures(...sources).map(({ label }) => label)

test('a poster says that a profit is before fees, if its own source does', () => {
  // The mark follows the source that gave the profit. In the second case that is the other source,
  // so the first one's flag doesn't count.
  expect(labelsOf({ realized: 5, beforeFees: true }, { realized: 4 })).toEqual(['已实现盈亏 · 未计手续费'])
  expect(labelsOf({ realized: null, beforeFees: true }, { realized: 4 })).toEqual(['已实现盈亏'])
})
