/*
 * Checks that heading, bold, list and link marks vanish while the minus in -2.66% stays.
 */
import { expect, test } from 'vitest'
import { plainAnswer } from './plainAnswer'

test('a quoted answer keeps its words and its signs, without the marks', () => {
  const answer = '## BTC **now**\n\n- down -2.66%\n- see [the news](https://example.com/a)'
  expect(plainAnswer(answer)).toBe('BTC now\ndown -2.66%\nsee the news')
})
