/*
 * Checks `holds` pair by pair: first what the service has, then what was sent to it, then whether
 * the first covers the second.
 */
import { expect, test } from 'vitest'
import { holds } from './holds'

// An empty string counts as no value and so matches a null that was sent, whereas 0 is a value and
// doesn't.
test.each([
  [4.5, '4.50', true],
  ['Name', 'Name ', true],
  [{ costs: ['1.0', 2], mode: 'fixed', since: 'long ago' }, { costs: [1, 2], mode: 'fixed' }, true],
  [{ costs: [1, 2, 3] }, { costs: [1, 2] }, false],
  [{}, { leverage: 5 }, false],
  [{ limit: 500 }, { limit: undefined }, true],
  [{ limit: 500 }, { limit: null }, false],
  [{ limit: '' }, { limit: null }, true],
  [{ limit: 0 }, { limit: null }, false],
  ['1e3x', '1000', false],
])('of what has arrived as %j, %j was sent: %s', (stored, sent, isSame) =>
  expect(holds(stored, sent)).toBe(isSame),
)
