/*
 * Checks which rows of the form get locked for the field names that come in, and that a locked
 * amount takes along the rows that give it meaning.
 */
import { expect, test } from 'vitest'
import { fieldLocks } from './fieldLocks'

test.each([
  ['quote', false],
  ['cost', false],
  ['base', true],
  ['contracts', true],
] as const)('an amount by %s that is locked keeps its coin: %s', (mode, isKept) =>
  expect(fieldLocks(['order_quantity_value'], { mode, amount: '5', percent: '' }).symbol).toBe(isKept),
)

// Spelling doesn't matter: ' Max-Orders ' is trimmed, joined by an underscore and lowercased to
// max_orders, which belongs to maxOrders.
test.each([
  [['takeProfit'], ['takeProfit']],
  [[' Max-Orders '], ['maxOrders']],
  [
    ['coin', 'position mode'],
    ['openMode', 'symbol'],
  ],
  // Without its unit, the amount would be meaningless.
  [['orderQuantityValue'], ['order', 'orderMode']],
  [['order_quantity_unit'], ['orderMode']],
  [['description'], []],
  [undefined, []],
])('%j locks %j', (lockedFields, rows) => {
  // The result has a key for each row, locked or not, so the false ones are dropped first. The
  // expected rows must be in alphabetical order.
  const locks = Object.entries(fieldLocks(lockedFields)).filter(([, locked]) => locked)
  expect(locks.map(([row]) => row).sort()).toEqual(rows)
})
