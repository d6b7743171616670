/*
 * Checks the way from a stored strategy to the wizard's form, and from an edited form to the body
 * of an update. The body may hold only what the user changed, plus the fields that depend on it.
 * The rule for the leverage is tested on the same form.
 */
import { expect, test } from 'vitest'
import { normalizeStrategyForm, readStrategy } from '@/strategy/settings/form'
import { buildStrategyUpdate } from '@/strategy/settings/payload'
import { editedSettings, wizardFormOf, wizardRules } from './wizardForm'

/**
 * Only the take-profit applies here, so a case that adds a stop-loss also has to change the mode.
 */
const record = {
  name: 'Night grid',
  symbol: 'ethusdt',
  trade_mode: 'isolated_separated',
  order_input_mode: 'quantity',
  order_quantity_unit: 'quote',
  order_quantity_value: 48.5,
  initial_margin: 48.5,
  order_quantity_percent: 25,
  leverage: 5,
  take_profit_pct: 3,
  stop_loss_pct: 0,
  tp_sl_mode: 'tp_only',
  max_positions: 3,
  run_days: '[2,4]',
}
const form = wizardFormOf(normalizeStrategyForm(record))

test.each([
  [{ leverage: '7' }, { leverage: 7 }],
  [{ name: ' Dawn ' }, { name: 'Dawn' }],
  // Which of the two applies depends on both.
  [{ stopLoss: '1.50' }, { take_profit_pct: 3, stop_loss_pct: 1.5, tp_sl_mode: 'both' }],
  [
    { runMode: '[1]' as const, startTime: '08:45' },
    { run_days: '[1]', run_time_start: '08:45' },
  ],
])('an edit of %j sends nothing else', (changes, body) => {
  // The changes go in twice: laid over the form for the full values, and alone to tell which
  // fields were touched.
  expect(buildStrategyUpdate(editedSettings({ ...form, ...changes }, changes))).toEqual(body)
})

// Each case replaces a stop-loss of 3 by 2. "TP_ONLY" becomes "both", because the take-profit of 6
// stays; in the last two cases that 6 is sent as 0.
test.each([
  ['both', { take_profit_pct: 6, stop_loss_pct: 2, tp_sl_mode: 'both' }],
  ['TP_ONLY', { take_profit_pct: 6, stop_loss_pct: 2, tp_sl_mode: 'both' }],
  // These leave the take-profit out, whatever its percentage.
  ['stop_loss', { take_profit_pct: 0, stop_loss_pct: 2, tp_sl_mode: 'sl_only' }],
  ['signal', { take_profit_pct: 0, stop_loss_pct: 2, tp_sl_mode: 'sl_only' }],
])('where exits are by "%s", a new stop-loss sends %j', (tp_sl_mode, body) => {
  const own = readStrategy({ symbol: 'ETH/USDT', tp_sl_mode, take_profit_pct: 6, stop_loss_pct: 3 })
  const changes = { stopLoss: '2' }
  expect(buildStrategyUpdate(editedSettings({ ...wizardFormOf(own), ...changes }, changes))).toEqual(body)
})

// The record's input mode is "quantity", yet the form is expected to choose "percent" and to keep
// the amount of 48.5 beside it.
test('a strategy is shown as it is, days without a name and an old way to write its pair included', () => {
  expect(form).toMatchObject({
    symbol: 'ETH/USDT',
    runMode: '[2,4]',
    maxPositions: '3',
    order: { mode: 'percent', amount: '48.5', percent: '25' },
  })
})

test.each([
  ['1', true],
  ['200', true],
  ['', false],
  ['0', false],
  ['2.5', false],
  ['201', false],
])('a leverage of "%s" can be entered: %s', (leverage, fits) => {
  // A rule answers with an empty text if the value fits; here that means whole numbers, with 1 and
  // 200 still allowed.
  expect(wizardRules({ ...form, leverage }).leverage() === '').toBe(fits)
})
