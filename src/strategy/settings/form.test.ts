import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeStrategyForm } from './form'
import { buildStrategyPayload } from './payload'

beforeAll(() => applyAppLocale('en'))

/** What the service answers for a strategy. */
const detail = {
  id: 15,
  name: 'Night trend',
  engine: 'pine',
  symbol: 'ETH/USDT',
  timeframe: '1h',
  leverage: 20,
  position_mode: 'short',
  trade_mode: 'cross_combined',
  order_input_mode: 'quantity',
  order_quantity_unit: 'base',
  order_quantity_value: 0.01234567,
  order_quantity_percent: 0,
  initial_margin: null,
  entry_cost: null,
  position_count: 1,
  take_profit_pct: 3.5,
  stop_loss_pct: 0,
  tp_sl_mode: 'tp_only',
  max_positions: 2,
  max_orders_limit: 4,
  max_consecutive_losses: 5,
  auto_cancel_orders: true,
  auto_close_reverse: false,
  reverse_position: true,
  exit_execution_mode: 'signal_close',
  run_days: '[2,4]',
  run_time_start: '22:00',
  run_time_end: '04:00',
  strategy_code: 'code',
  pine_source: '\n//@version=6\nstrategy("x")\n',
  pine_version: '6',
  filters_config: '[{"type":"preset","id":12},{"type":"custom","id":"c-7"}]',
}

test.each([
  {},
  { order_quantity_unit: 'contracts', order_quantity_value: 3, position_count: 3 },
  { order_quantity_unit: 'quote', order_quantity_value: 50, initial_margin: 50 },
  {
    order_quantity_unit: 'quote',
    order_quantity_value: 12.5,
    initial_margin: 12.5,
    order_quantity_percent: 25,
  },
  { order_input_mode: 'cost', order_quantity_unit: 'quote', order_quantity_value: null, entry_cost: 50 },
  { engine: 'martingale', run_days: '[1,2,3,4,5]', position_mode: 'both', trade_mode: 'isolated_separated' },
])('a strategy with %j comes back from its form as it was', async (change) => {
  for (const locale of ['en', 'zh-Hans']) {
    await applyAppLocale(locale)
    const { id, ...expected } = { ...detail, ...change }
    const { name, form, filters } = normalizeStrategyForm({ data: { id, ...expected } })
    expect(buildStrategyPayload({ name, config: { ...form, filters } })).toMatchObject(expected)
  }
})

test('the form holds texts, and only for what the strategy has', () => {
  expect(
    normalizeStrategyForm({ data: { strategy_id: 3, title: 'Mini', leverage: '10X', fee_rate: 0.0005 } }),
  ).toEqual({
    id: '3',
    name: 'Mini',
    form: { orderInputMode: 'quote', leverage: '10', feeRate: '0.05' },
    filters: [],
  })
  expect(normalizeStrategyForm(null)).toEqual({
    id: '',
    name: '',
    form: { orderInputMode: 'quote' },
    filters: [],
  })
})

test('a nested configuration counts first, with what it says', () => {
  const row = { name: 'Own', symbol: 'BTC/USDT', leverage: 5 }
  const config = JSON.stringify({
    name: 'Nested',
    symbol: 'ETH/USDT',
    leverage: null,
    run_time_start: '9:30:00',
  })
  const { name, form } = normalizeStrategyForm({ ...row, config })
  expect(name).toBe('Own')
  expect(form).toMatchObject({ symbol: 'ETH/USDT', leverage: '5', startTime: '09:30' })
})

test.each([
  [{ position_mode: 'both' }, { openMode: 'Long & short' }],
  [
    { order_input_mode: 'quantity', order_quantity_unit: 'quote', order_quantity_value: 3 },
    { initialMargin: '3' },
  ],
  [{ order_quantity_percent: 150 }, { orderInputMode: 'percent', orderQuantityPercent: '150' }],
  [
    { auto_cancel_orders: 0, reverseOpen: '开启' },
    { autoCancelOrder: 'No', reverseOpen: 'Yes' },
  ],
])('%j fills the form with %j', async (row, form) => {
  await applyAppLocale('en')
  expect(normalizeStrategyForm(row).form).toMatchObject(form)
})
