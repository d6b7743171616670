/*
 * Checks what a change of coin does to the order and the price bounds of a form.
 */
import { expect, test } from 'vitest'
import { chooseCoin } from './coinAmount'
import type { OrderSize } from './orderSize'

test.each([
  [{ mode: 'base', amount: '0.5', percent: '' }, ''],
  [{ mode: 'contracts', amount: '100', percent: '25' }, ''],
  [{ mode: 'quote', amount: '100', percent: '' }, '100'],
  [{ mode: 'percent', amount: '100', percent: '25' }, '100'],
  [{ mode: 'cost', amount: '100', percent: '' }, '100'],
] satisfies [OrderSize, string][])('of %j, another coin leaves "%s"', (order, amount) => {
  const form = { symbol: 'ETH/USDT', order, upperPrice: '4000', lowerPrice: '' }
  chooseCoin(form, 'ETH/USDT')
  expect(form).toMatchObject({ order, upperPrice: '4000' })
  // Coins and contracts are worth something else for another coin, so those amounts are emptied,
  // while 100 in the other modes stays.
  chooseCoin(form, 'BTC/USDT')
  expect(form).toMatchObject({ symbol: 'BTC/USDT', order: { mode: order.mode, amount }, upperPrice: '' })
})
