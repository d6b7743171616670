import { expect, test } from 'vitest'
import { normalizeStrategyForm } from '@/strategy/settings/form'
import { buildStrategyUpdate } from '@/strategy/settings/payload'
import { editedSettings, wizardFormOf, wizardRules } from './wizardForm'
import { readOrigin } from './wizardSource'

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
  expect(buildStrategyUpdate(editedSettings({ ...form, ...changes }, changes))).toEqual(body)
})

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
  expect(wizardRules({ ...form, leverage }).leverage() === '').toBe(fits)
})

test.each([
  [
    { id: '5', template_id: '7' },
    { id: '7', isTemplate: true, subject: 'template-7' },
  ],
  [
    { id: '5', template_id: '7', template_source: 'strategy' },
    { id: '7', isTemplate: false },
  ],
  [
    { id: '5', draft: 'x' },
    { id: '5', subject: 'strategy-5' },
  ],
  [
    { draft: 'x', name: ' A ' },
    { id: '', name: 'A', subject: 'draft-x' },
  ],
  [{}, { subject: 'new' }],
])('a new strategy of the address %j comes from %j', (query, origin) => {
  expect(readOrigin(query)).toMatchObject(origin)
})
