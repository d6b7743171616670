/*
 * Checks that a strategy's record survives being read into a form and built into a payload again.
 * The form holds only settings, so the name and the extras, such as filters and labels, travel
 * beside it and are joined before building. The later tests cover sparse records, labels, nested
 * configurations and stored texts.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeStrategyForm } from './form'
import { buildStrategyPayload, buildStrategyUpdate } from './payload'

beforeAll(() => applyAppLocale('en'))

/** The service's answer for a strategy. */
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

// Each case replaces part of the record above. Values such as 'Hedge' or 'weekend' must come back
// letter for letter, so reading may not swap them for a default.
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
  { position_mode: 'Hedge', trade_mode: 'portfolio', exit_execution_mode: 'soon', run_days: 'weekend' },
  { category_ids: [3, 'c-4'], label_ids: [] },
])('a strategy with %j comes back from its form as it was', async (change) => {
  // The payload must not depend on the language, which would happen if the form kept translated
  // texts instead of codes.
  for (const locale of ['en', 'zh-Hans']) {
    await applyAppLocale(locale)
    // The id goes into the reply but isn't expected in the payload.
    const { id, ...expected } = { ...detail, ...change }
    const { name, form, ...extras } = normalizeStrategyForm({ data: { id, ...expected } })
    // Goes through the storage, as a draft does.
    const kept = normalizeStrategyForm(JSON.parse(JSON.stringify(form)))
    // Further keys in the payload are allowed, but the expected ones must match in type too:
    // leverage is the text '20' in the form and the number 20 again here.
    for (const build of [buildStrategyPayload, buildStrategyUpdate])
      expect(build({ ...kept.form, ...extras, name })).toMatchObject(expected)
  }
})

test('the form holds texts, and only for what the strategy has', () => {
  // A fee rate of 0.0005 is a fraction, shown as 0.05 percent. toEqual ignores undefined keys, so
  // the absent extras don't matter, but a default filled into the form would fail.
  expect(
    normalizeStrategyForm({
      data: { strategy_id: 3, title: 'Mini', leverage: '10X', fee_rate: 0.0005, take_profit_pct: '1.50' },
    }),
  ).toEqual({
    id: '3',
    name: 'Mini',
    description: '',
    form: { leverage: '10', feeRate: '0.05', takeProfit: '1.5' },
  })
  expect(normalizeStrategyForm(null)).toEqual({ id: '', name: '', description: '', form: {} })
})

test('labels come as ids or as rows; names alone can not be saved', () => {
  // The text '4' and the number 4 become the same id, which is kept once.
  const rows = [{ id: '4' }, { label_id: 7 }, { id: 4 }]
  expect(normalizeStrategyForm({ labels: rows })).toMatchObject({ labelIds: [4, 7] })
  // Undefined rather than an empty list, so that a save can tell unreadable labels from none.
  expect(normalizeStrategyForm({ labels: ['Steady'] }).labelIds).toBeUndefined()
})

test('a nested configuration counts first, with what it says', () => {
  const row = { name: 'Own', symbol: 'BTC/USDT', leverage: 5 }
  const config = JSON.stringify({
    name: 'Nested',
    symbol: 'ETH/USDT',
    leverage: null,
    run_time_start: '9:30:00',
  })
  // The configuration is JSON text. Its null leverage doesn't hide the outer 5, its name is
  // ignored, and 9:30:00 is cut and padded to 09:30.
  const { name, form } = normalizeStrategyForm({ ...row, config })
  expect(name).toBe('Own')
  expect(form).toMatchObject({ symbol: 'ETH/USDT', leverage: '5', startTime: '09:30' })
})

test('an earlier version kept texts of the app in place of codes', () => {
  // In a full run, the round trip above has left the app in zh-Hans, so the English texts must be
  // understood in another language than the current one.
  const kept = { openMode: '仅做空', tradeMode: 'Cross Combined', autoCancelOrder: 'No', reverseOpen: '开启' }
  expect(normalizeStrategyForm({ ...kept, runMode: '24/7 / Full week' }).form).toEqual({
    openMode: 'short',
    tradeMode: 'cross_combined',
    autoCancelOrder: false,
    reverseOpen: true,
    runMode: '[1,2,3,4,5,6,7]',
  })
})
