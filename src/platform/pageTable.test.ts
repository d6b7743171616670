/*
 * An address is accepted by its exact path alone and comes back unchanged with its query; anything
 * else gives null.
 */
import { expect, test } from 'vitest'
import { readPageUrl } from './pageTable'

test.each([
  ['/pages/market/detail?pair=BTC-USDT', true],
  ['/pages/market/index', true],
  ['/pages/market/index/', false],
  ['/pages/gone?next=/pages/market/index', false],
  ['//torvane.test/pages/market/index', false],
  ['', false],
])('an address from outside opens a page of the app only: %s', (address, known) =>
  expect(readPageUrl(address)).toBe(known ? address : null),
)
