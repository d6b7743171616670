/*
 * Checks the bodies that create or update a strategy. Both are built by the same code, but a new
 * strategy is filled up from `NEW_STRATEGY`, while an update gets no defaults and so leaves
 * unnamed settings alone. The last test guards the input type rather than a value.
 */
import { expect, test } from 'vitest'
import type { StrategyFilter } from './filters'
import { buildStrategyPayload, buildStrategyUpdate, type StrategyToSave } from './payload'

test('nothing given is a complete strategy of defaults', () => {
  // `toEqual` fails on any extra key with a defined value, so a new default must be added here as
  // well. No order was given, so the missing amount is passed on as undefined and
  // `order_quantity_value` stays out of the body.
  expect(buildStrategyPayload()).toEqual({
    name: 'Strategy',
    description: 'Created from strategy',
    category_ids: [],
    label_ids: [],
    exchange: 'WEEX',
    symbol: 'BTC/USDT',
    timeframe: '15m',
    leverage: 1,
    position_mode: 'both',
    trade_mode: 'isolated_separated',
    position_count: 1,
    order_input_mode: 'quantity',
    order_quantity_unit: 'quote',
    order_quantity_percent: 0,
    entry_cost: null,
    take_profit_pct: 0,
    stop_loss_pct: 0,
    tp_sl_mode: 'none',
    max_positions: 1,
    max_orders_limit: 1,
    max_consecutive_losses: 0,
    auto_cancel_orders: false,
    auto_close_reverse: false,
    reverse_position: false,
    exit_execution_mode: 'exchange_tpsl',
    run_days: '[1]',
    run_time_start: '00:00',
    run_time_end: '23:59',
    engine: 'pine',
    source: 'user',
  })
})

const filter = (values: Partial<StrategyFilter>) =>
  ({ source: 'preset', code: '', ...values }) as StrategyFilter

// `toMatchObject` compares just the fields a row names. The leverage "x" can't be read and falls
// back to the default of 1. Of the three filters, the one without a `remoteId` is missing from
// `filters_config`, and its blank code is trimmed away, so that "A" and "B" are joined by a single
// empty line. Numeric ids go out as numbers, others as text.
test.each<[StrategyToSave, object]>([
  [
    { order: { mode: 'cost', amount: '50', percent: '' } },
    {
      order_input_mode: 'cost',
      order_quantity_unit: 'quote',
      entry_cost: 50,
      initial_margin: null,
      order_quantity_value: null,
      position_count: 1,
    },
  ],
  [
    { order: { mode: 'percent', amount: '12.5', percent: '25' } },
    {
      order_input_mode: 'quantity',
      order_quantity_unit: 'quote',
      order_quantity_value: 12.5,
      initial_margin: 12.5,
      order_quantity_percent: 25,
    },
  ],
  [
    { order: { mode: 'contracts', amount: '3', percent: '' } },
    { order_quantity_unit: 'contracts', order_quantity_value: 3, position_count: 3, initial_margin: null },
  ],
  [
    // An amount in coins says it all, even if a share of the balance came to it.
    { order: { mode: 'base', amount: '0.01', percent: '25' } },
    {
      order_quantity_unit: 'base',
      order_quantity_value: 0.01,
      order_quantity_percent: 0,
      position_count: 1,
    },
  ],
  [
    { takeProfit: '3', stopLoss: '0', leverage: 'x' },
    { take_profit_pct: 3, tp_sl_mode: 'tp_only', leverage: 1 },
  ],
  [
    {
      filters: [
        filter({ source: 'template', remoteId: '12', code: 'A', paramsText: 'fast=5' }),
        filter({ source: 'custom', id: 'custom-1-1700000000000', code: ' ', paramsText: 'slow=9' }),
        filter({ source: 'custom', remoteId: 'c-7', code: 'B' }),
      ],
    },
    {
      filters_config: '[{"type":"preset","id":12},{"type":"custom","id":"c-7"}]',
      strategy_code: 'A\n\nB',
    },
  ],
  [{ filters: [] }, { filters_config: '[]' }],
  [{ templateId: '15' }, { template_id: 15 }],
  [
    { templateId: 'tpl-a', tags: ['a', 'b'] },
    { template_id: 'tpl-a', tags: 'a,b' },
  ],
  [{ symbol: 'ETH/USDT' }, { name: 'Strategy', description: 'Created from ETH/USDT' }],
  [{ source: 'ai_generated' }, { source: 'ai_generated' }],
])('%j is sent with %j', (strategy, body) => expect(buildStrategyPayload(strategy)).toMatchObject(body))

test('an update only speaks of what it names, and an emptied list goes out empty', () => {
  expect(buildStrategyUpdate({ name: 'Mine', labelIds: [], leverage: '3' })).toEqual({
    name: 'Mine',
    label_ids: [],
    leverage: 3,
  })
  // If it were left out, the previous 100 USDT would become 100 coins.
  const unsized = { order: { mode: 'base', amount: '', percent: '' } } as const
  // An order that is given without an amount turns into null instead of undefined, and
  // `KEPT_WHEN_NULL` then saves that null from being dropped. Both steps are needed for the key to
  // reach the service.
  for (const build of [buildStrategyPayload, buildStrategyUpdate])
    expect(build(unsized)).toMatchObject({ order_quantity_unit: 'base', order_quantity_value: null })
})

test('a misspelt field does not compile', () => {
  const form: StrategyToSave = { symbol: 'ETH/USDT' }
  // @ts-expect-error
  expect(buildStrategyPayload({ ...form, stopLos: '3' }).stop_loss_pct).toBe(0)
  // @ts-expect-error a translated word is no code
  expect(buildStrategyPayload({ ...form, openMode: 'Long only' }).symbol).toBe('ETH/USDT')
})
