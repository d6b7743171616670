/*
 * Reads raw rows through the service reader before checking the two figures, so field parsing,
 * formatting and the colour tone are covered together.
 */
import { expect, test } from 'vitest'
import { favouriteFigures, readFavourite } from './favourites'

const shown = (row: object) => favouriteFigures(readFavourite(row)).map(({ value, tone }) => [value, tone])

test('neither a win rate nor a drawdown is dressed as a gain', () => {
  const risky = [
    ['63.64%', undefined],
    ['11.68%', 'down'],
  ]
  expect(shown({ win_rate: 63.64, max_drawdown: 11.68 })).toEqual(risky)
  // The sign of a drawdown makes no difference to the figure.
  expect(shown({ win_rate: 63.64, max_drawdown: -11.68 })).toEqual(risky)
  expect(shown({})).toEqual([
    ['--', undefined],
    ['--', undefined],
  ])
})
