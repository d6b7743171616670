/*
 * Sends descriptions and reads them back: blank ones travel as a filler that reads as empty, while
 * "Created from scratch" stays, its last word being lowercase.
 */
import { expect, test } from 'vitest'
import { descriptionToSend, readDescription } from './description'

test.each([
  ['', 'BTC/USDT', ''],
  ['  ', 'BTCUSDT · ETHUSDT', ''],
  ['', '', ''],
  ['Quiet range', 'BTC/USDT', 'Quiet range'],
  ['Created from scratch', 'BTC/USDT', 'Created from scratch'],
])('a description "%s" of a strategy for "%s" is read as "%s"', (text, symbol, read) => {
  const sent = descriptionToSend(text, symbol)
  expect(sent).not.toBe('')
  expect(readDescription(sent)).toBe(read)
})
