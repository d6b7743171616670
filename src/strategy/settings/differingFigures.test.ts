/*
 * Checks which settings of a strategy are reported as different from another record, by value and
 * by label. The first argument supplies the figures, and the second one only decides which of them
 * drop out. The tables cover a later change of what runs, rows of lists that lack fields or write
 * them differently, and real changes that must still be found.
 */
import { expect, test } from 'vitest'
import { differingFigures, differingLabels } from './differingFigures'

const row = {
  engine: 'pine',
  symbol: 'ETH/USDT',
  leverage: 10,
  order_input_mode: 'quantity',
  order_quantity_unit: 'quote',
  order_quantity_value: 100,
  stop_loss_pct: 2,
}
/**
 * With a percentage, the amounts are only what the share came to at the time, so 50 and 45 USDT
 * count as the same 10%.
 */
const share = { order_quantity_percent: 10, initial_margin: 50, order_quantity_value: 50 }
const cycle = (...costs: number[]) => ({
  engine: 'martingale',
  martingale_config: { funding: { mode: 'fixed_usdt' }, batch_generation: { costs } },
})

test.each([
  ['the same', {}, {}, []],
  ['a lower amount', {}, { order_quantity_value: 10 }, ['100 USDT']],
  ['another leverage and no stop-loss', {}, { leverage: 3, stop_loss_pct: 0 }, ['10x', '2%']],
  [
    'a share that comes to less by now',
    share,
    { ...share, initial_margin: 45, order_quantity_value: 45 },
    [],
  ],
  ['a smaller cycle', cycle(10, 20), cycle(1, 2), ['10 USDT / 20 USDT']],
])('what runs, if %s was sent after it, is told where it differs', (_, run, later, texts) => {
  // The texts are those of what runs, not of what was sent later: 100 USDT against 10 USDT gives
  // "100 USDT".
  const settings = differingFigures({ ...row, ...run }, { ...row, ...later })
  expect(settings.map(({ value }) => value)).toEqual(texts)
})

const shared = { ...row, ...share, tp_sl_mode: 'both', take_profit_pct: 4, run_days: '[1,2,3,4,5]' }
const ladder = { ...row, ...cycle(10, 20) }

test.each([
  ['has no amount', shared, { symbol: 'ETHUSDT', leverage: '10x' }],
  [
    'has only the amount that a share came to',
    shared,
    { order_quantity_value: '47.5', initial_margin: 47.5 },
  ],
  ['has an exit that does not apply', { ...shared, tp_sl_mode: 'signal' }, { take_profit_pct: '4.0' }],
  ['writes coins as a plain number', { ...row, order_quantity_unit: 'base' }, { order_quantity_value: 100 }],
  ['has nothing of the cycle', ladder, { engine: 'martingale', symbol: 'ETHUSDT', leverage: '10.0' }],
  ['keeps its settings in one record', shared, { config: { leverage: 10, order_quantity_percent: 10 } }],
])('a row of a list that %s does not differ from its strategy', (_, full, listed) =>
  expect(differingFigures(full, listed)).toEqual([]),
)

// A key that is there with null means that the exit is gone, while a missing key says nothing. So
// the null for the take-profit has to be found.
test.each([
  ['an amount', row, { order_quantity_value: 10 }, 'strategy_order_quantity_label'],
  [
    'another way to enter it',
    row,
    { order_input_mode: 'cost', entry_cost: 10 },
    'strategy_order_quantity_label',
  ],
  ['a new exit', shared, { take_profit_pct: null }, 'strategy_detail_pages_text106'],
  ['the days', shared, { run_days: [1, 2, 3, 4, 5, 6, 7] }, 'strategy_index_pages_text134'],
  ['the costs of a cycle', ladder, cycle(1, 2), 'strategy_martingale_batch_costs'],
])('%s that has changed since a list was loaded is found', (_, full, listed, label) =>
  expect(differingLabels(full, listed)).toEqual([label]),
)
