import { expect, test } from 'vitest'
import type { InstanceForm } from './config/record'
import { cycleSum } from './martingale'
import { instanceSum, isTooLittle, openingMargin } from './orderSum'

const known = { price: 3420, funds: 8200 }
const unknown = { price: null, funds: null }

test.each<[InstanceForm, typeof known | typeof unknown, string]>([
  [{ sizing_mode: 'margin', fixed_margin_usdt: '100.50' }, unknown, '100.5 USDT · 10x'],
  [{ sizing_mode: 'notional', fixed_notional_usdt: '1000' }, unknown, '100 USDT · 10x'],
  [{ sizing_mode: 'notional', fixed_notional_usdt: '1000', leverage: '' }, known, '--'],
  [{ sizing_mode: 'quantity', fixed_qty: '0.50000000' }, known, '0.5 ETH ≈ 171.00 USDT · 10x'],
  [{ sizing_mode: 'quantity', fixed_qty: '0.5' }, unknown, '0.5 ETH ≈ -- · 10x'],
  [{ sizing_mode: 'quantity', fixed_qty: '' }, known, '-- · 10x'],
  [{ sizing_percent: '0.05' }, known, '5% ≈ 410.00 USDT · 10x'],
  [{ sizing_percent: '0.05' }, unknown, '5% ≈ -- · 10x'],
])('an opening of %j with %j puts in %s', (size, market, sum) =>
  expect(instanceSum({ symbol: 'ETHUSDT', leverage: '10', ...size }, market)).toBe(sum),
)

test.each([
  [{ fixed_margin_usdt: '500' }, 500, false],
  [{ fixed_margin_usdt: '500' }, 499.9, true],
  [{ fixed_notional_usdt: '5000' }, 499, true],
  [{ fixed_qty: '2' }, 600, true],
  [{ sizing_percent: '1' }, 600, false],
  [{ sizing_percent: '0.1' }, 0, true],
])('an opening of %j with %s USDT available lacks money: %s', (size, funds, isShort) => {
  const margin = openingMargin({ symbol: 'ETHUSDT', leverage: '10', ...size }, { price: 3420, funds })
  expect(isTooLittle(funds, margin)).toBe(isShort)
})

test.each([
  [{ funding: { mode: 'fixed' }, batch_values: [50, '30.5'] }, '80.5 USDT · 5x'],
  [
    { funding: { mode: 'account_percentage' }, batch_generation: { costs: [2, 4, 8] } },
    '14% ≈ 1,148.00 USDT · 5x',
  ],
  [{}, '-- · 5x'],
])('a cycle of the martingale %j puts in %s', (martingale, sum) =>
  expect(cycleSum({ martingale }, 8200, '5')).toBe(sum),
)
