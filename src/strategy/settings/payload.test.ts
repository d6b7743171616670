import { expect, test } from 'vitest'
import { buildStrategyPayload } from './payload'

test('nothing given is a complete strategy of defaults', () => {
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

const cases: [object, object][] = [
  [
    { orderInputMode: 'cost', entryCost: '50', initialMargin: '100', positionSize: '1' },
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
    { orderInputMode: 'percent', orderQuantityPercent: '25', initialMargin: '12.5' },
    { order_quantity_value: 12.5, initial_margin: 12.5, order_quantity_percent: 25 },
  ],
  [
    { orderInputMode: 'contracts', positionSize: '3', initialMargin: '100' },
    { order_quantity_unit: 'contracts', order_quantity_value: 3, position_count: 3, initial_margin: null },
  ],
  [
    { orderInputMode: 'base', positionSize: '0.01' },
    { order_quantity_unit: 'base', order_quantity_value: 0.01, position_count: 1 },
  ],
  [
    { openMode: '仅做空', tradeMode: 'Cross Combined' },
    { position_mode: 'short', trade_mode: 'cross_combined' },
  ],
  [{ runMode: '24/7 / Full week' }, { run_days: '[1,2,3,4,5,6,7]' }],
  [
    { autoCancelOrder: '是', reverseOpen: 'No' },
    { auto_cancel_orders: true, reverse_position: false },
  ],
  [
    { takeProfit: '3', stopLoss: '0' },
    { take_profit_pct: 3, tp_sl_mode: 'tp_only' },
  ],
  [{ tp_sl_mode: 'BOTH' }, { tp_sl_mode: 'both' }],
  [{ filters: [{ code: 'A' }, { code: ' ' }, { strategyCode: 'B' }] }, { strategy_code: 'A\n\nB' }],
  [
    {
      filters: [
        { source: 'template', remoteId: '12' },
        { source: 'custom', id: 'custom-1-1700000000000' },
      ],
    },
    { filters_config: '[{"type":"preset","id":12}]' },
  ],
  [{ filters: [] }, { filters_config: '[]' }],
  [{ template_id: '15' }, { template_id: 15 }],
  [
    { template_id: 'tpl-a', category_ids: [1, '1', { id: 2 }, null] },
    { template_id: 'tpl-a', category_ids: [1, 2] },
  ],
  [
    {
      name: 'Mine',
      symbol: 'BTC/USDT',
      config: { name: 'Form', symbol: 'ETH/USDT', source: 'ai_generated' },
    },
    { name: 'Mine', symbol: 'ETH/USDT', description: 'Created from ETH/USDT', source: 'user' },
  ],
  [
    { source: 'AI_generated', accept_user_share_risk: true },
    { source: 'ai_generated', accept_user_share_risk: true },
  ],
]

test.each(cases)('%j is sent with %j', (input, body) =>
  expect(buildStrategyPayload(input)).toMatchObject(body),
)

test('what the service has no key for is never sent', () => {
  const body = buildStrategyPayload({
    upperPrice: '9',
    feeRate: '0.1',
    template_id: 'null',
    entryCost: '',
    orderInputMode: 'cost',
  })
  expect(Object.keys(body)).not.toEqual(expect.arrayContaining(['upperPrice']))
  expect(body).not.toHaveProperty('fee_rate')
  expect(body).not.toHaveProperty('template_id')
  expect(body).not.toHaveProperty('entry_cost')
})
