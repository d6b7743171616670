/*
 * Checks that comparing a running strategy's row with one sent later yields the running row's own
 * values, in order, and nothing where the two agree.
 */
import { expect, test } from 'vitest'
import { earlierSettings } from './earlierSettings'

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
 * The amounts are what 10 percent came to: 50 here, 45 in the later row. The percentage is
 * unchanged, so no difference is expected.
 */
const share = { order_quantity_percent: 10, initial_margin: 50, order_quantity_value: 50 }
/**
 * Spread over `row`, this replaces the engine; the remaining fields stay equal on both sides.
 */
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
  const settings = earlierSettings({ ...row, ...run }, { ...row, ...later })
  expect(settings.map(({ value }) => value)).toEqual(texts)
})
