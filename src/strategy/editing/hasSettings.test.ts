/*
 * Compares one stored record with bodies that were sent, first as edits and then as a new
 * strategy. Both sides are normalized first, so different spellings of a value count as equal, and
 * what a body leaves out doesn't matter.
 */
import { expect, test } from 'vitest'
import { buildStrategyUpdate } from '@/strategy/settings/payload'
import { hasSettings } from './hasSettings'

/**
 * Values are spelled differently from the edits below on purpose, such as '5x' for '5.0' or '4.50'
 * for '4.5'. A quantity in the unit 'quote' corresponds to the order mode 'quote'.
 */
const record = {
  code: 0,
  data: {
    id: 7,
    name: 'Tide',
    symbol: 'BTCUSDT',
    leverage: '5x',
    take_profit_pct: '4.50',
    stop_loss_pct: 2,
    order_input_mode: 'quantity',
    order_quantity_unit: 'quote',
    order_quantity_value: '80.0',
    run_days: [1, 2, 3, 4, 5],
    martingale_config: { take_profit_pct: '1.50', max_total_cost_usdt: 300, cooldown_seconds: 0 },
  },
}

test.each([
  [{ name: 'Tide ', symbol: 'BTC/USDT', leverage: '5.0' }, true],
  [{ takeProfit: '4.5', stopLoss: '2.00', runMode: '[1,2,3,4,5]' as const }, true],
  [{ order: { mode: 'quote', amount: '80', percent: '' } as const }, true],
  [{ order: { mode: 'base', amount: '80', percent: '' } as const }, false],
  [{ takeProfit: '4.5', stopLoss: '3' }, false],
  [{ name: 'Tides' }, false],
])('an edit of %j has arrived: %s', (edit, isThere) =>
  expect(hasSettings(record, buildStrategyUpdate(edit))).toBe(isThere),
)

test('a cycle has arrived when all that was sent of it is there, limits that were taken away too', () => {
  const sent = { take_profit_pct: 1.5 }
  expect(hasSettings(record, { martingale_config: sent })).toBe(true)
  // Null asks for no limit, but the record still has 300. Leaving the key out, as above, asks
  // nothing about it.
  expect(hasSettings(record, { martingale_config: { ...sent, max_total_cost_usdt: null } })).toBe(false)
})

// With `isNew`, the stored amount may differ by a tenth of the one sent: 80 is near enough to
// 80.004, but 20 away from 100, where 10 is allowed. A percent order is compared by its amount in
// quote.
test.each([
  [{ mode: 'quote', amount: '80', percent: '' } as const, true],
  [{ mode: 'quote', amount: '80.004', percent: '' } as const, true],
  [{ mode: 'percent', amount: '80.004', percent: '10' } as const, true],
  [{ mode: 'quote', amount: '100', percent: '' } as const, false],
  [{ mode: 'base', amount: '80', percent: '' } as const, false],
])('a new strategy with an order of %j is found by its rounded amount: %s', (order, isFound) =>
  expect(hasSettings(record, buildStrategyUpdate({ order }), { isNew: true })).toBe(isFound),
)
