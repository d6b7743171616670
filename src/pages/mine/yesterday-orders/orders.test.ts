/*
 * Pins down what readOrder adds to a plain trade order: the creation time becomes an ISO time, and
 * a pending order gets the status that is shown as an open position.
 */
import { expect, test } from 'vitest'
import { formatOrderStatusText } from '@/strategy/trades/tradeOrderTexts'
import { readOrder } from './orders'

// 17:30 at +08:00 is the same instant as 09:30 in UTC, and the bare number counts seconds as text
// but milliseconds as a number.
test.each(['2024-05-01 09:30:00', '2024-05-01T17:30:00+08:00', '1714555800', 1714555800000])(
  'an order of %s was sent at half past nine in UTC',
  (created_at) => expect(Date.parse(readOrder({ created_at }).createdAt)).toBe(1714555800000),
)

test.each([
  ['pending', '持仓中'],
  ['reconciled', '已平仓'],
])("yesterday's order that is %s says %s", (status, text) =>
  expect(formatOrderStatusText(readOrder({ status }).status)).toBe(text),
)

test('an order names the strategy that has sent it, and keeps a time that nobody can read', () => {
  const order = readOrder({ strategy: { name: ' Trend ' }, created_at: 'soon', client_order_id: 'tv-1' })
  expect(order).toMatchObject({ id: 'tv-1', strategyName: 'Trend', createdAt: 'soon' })
})
