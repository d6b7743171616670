import { expect, test } from 'vitest'
import { barOf, scoreText, toneOf } from './reading'

test.each([
  [35, '+35', 50, 17.5],
  [-35, '-35', 32.5, 17.5],
  [250, '+250', 50, 50],
  [0, '0', 50, 0],
])('a score of %d', (score, text, start, width) => {
  expect(scoreText(score)).toBe(text)
  expect(barOf(score)).toEqual({ start, width })
})

test.each([
  ['看涨', 'up'],
  ['Bullish', 'up'],
  ['短期看跌', 'down'],
  ['bearish', 'down'],
  ['看涨转看跌', 'up'],
  ['中性', 'accent'],
  ['', 'accent'],
])('"%s" shows as %s', (sentiment, tone) => expect(toneOf(sentiment)).toBe(tone))
