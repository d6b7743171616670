/*
 * Compares the forms of two records and expects the names of the settings that differ. Both
 * records start from the same row, so each case states only its changes. Spelling, unset values
 * and market figures must not count.
 */
import { expect, test } from 'vitest'
import { differingSettings } from './differingSettings'
import { readStrategy } from './form'

const row = {
  symbol: 'ETH/USDT',
  timeframe: '1h',
  leverage: 10,
  order_input_mode: 'quantity',
  order_quantity_unit: 'quote',
  order_quantity_value: 100,
  take_profit_pct: 3,
  stop_loss_pct: 2,
  max_positions: 1,
  auto_cancel_orders: false,
}
/**
 * The percentage is compared in place of the amount: 50 or 80 USDT are equal at 10%, but 10% and
 * 20% differ.
 */
const share = { order_quantity_percent: 10, order_quantity_value: 50, initial_margin: 50 }

test.each([
  ['the same in other words', {}, { symbol: 'ETHUSDT', leverage: '10x', order_quantity_value: '100.0' }, []],
  [
    'a limit and a switch that nobody has set',
    { max_positions: 0 },
    { max_positions: null, auto_cancel_orders: null },
    [],
  ],
  [
    'what the market and the clock do',
    {},
    { metrics: { return_7d: 4 }, updated_at: 'now', last_price: 9 },
    [],
  ],
  ['another amount', {}, { order_quantity_value: 1000 }, ['order']],
  ['as many coins as USDT', {}, { order_quantity_unit: 'base' }, ['order']],
  ['a share that comes to more', share, { ...share, order_quantity_value: 80, initial_margin: 80 }, []],
  ['another share', share, { ...share, order_quantity_percent: 20 }, ['order']],
  ['an amount in place of a share', share, { order_quantity_value: 50 }, ['order']],
  ['a stop-loss that is gone', {}, { stop_loss_pct: null }, ['stopLoss']],
  ['an exit that is switched off', {}, { tp_sl_mode: 'sl_only' }, ['takeProfit']],
  [
    'another coin, leverage and direction',
    {},
    { symbol: 'BTC/USDT', leverage: 50, position_mode: 'short' },
    ['symbol', 'openMode', 'leverage'],
  ],
])('two records with %s', (_, one, other, names) => {
  const [before, now] = [one, other].map((change) => readStrategy({ ...row, ...change }).form)
  // Names come in the order in which the settings are compared, not in that of the change.
  // Swapping the two forms must not alter the result.
  expect(differingSettings(before!, now!)).toEqual(names)
  expect(differingSettings(now!, before!)).toEqual(names)
})
