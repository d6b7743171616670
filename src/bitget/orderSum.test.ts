/*
 * Checks the sentence that tells how much money a strategy puts in, and the warning when the
 * account can't pay for it. The first tables call the plain functions with literal values. The
 * later ones mount `OrderSum`, which gets its account figures through the mocked `bitgetApi`:
 * replies are set before mounting, and promises are flushed before the text is read, as it would
 * still lack the loaded figures.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import type { Loaded } from '@/ui/useLoaded'
import type { InstanceForm } from './config/record'
import { martingaleSum } from './martingale'
import { instanceSum, isTooLittle, openingMargin } from './orderSum'
import OrderSum from './OrderSum.vue'

// Vitest hoists these calls above the imports, so the component gets the mocked modules too, and
// `mockResolvedValue` below has a mock to work on.
vi.mock('@/api/bitget')
vi.mock('@/platform/pages')
// Without this, a component mounted for one row would stay alive and reactive during the next.
enableAutoUnmount(afterEach)

/**
 * With these, 5% is 0.05 × 8200 = 410, and 0.5 ETH at 10x is 0.5 × 3420 / 10 = 171.
 */
const known = { price: 3420, funds: 8200 }
/**
 * Margin and notional sizes must work without a price or funds; a quantity or a percentage shows
 * "--" for its amount.
 */
const unknown = { price: null, funds: null }

// A notional of 1000 at 10x takes 1000 / 10 = 100. An empty leverage overrides the default below
// and leaves that division unknown. The order limit is the smaller of 5 orders and 2 lots, so 2,
// and a limit of one reads like no limit.
test.each<[InstanceForm, typeof known | typeof unknown, string]>([
  [{ sizing_mode: 'margin', fixed_margin_usdt: '100.50' }, unknown, '100.5 USDT · 10x'],
  [{ sizing_mode: 'notional', fixed_notional_usdt: '1000' }, unknown, '100 USDT · 10x'],
  [{ sizing_mode: 'notional', fixed_notional_usdt: '1000', leverage: '' }, known, '--'],
  [{ sizing_mode: 'quantity', fixed_qty: '0.50000000' }, known, '0.5 ETH ≈ 171.00 USDT · 10x'],
  [{ sizing_mode: 'quantity', fixed_qty: '0.5' }, unknown, '0.5 ETH ≈ -- · 10x'],
  [{ sizing_mode: 'quantity', fixed_qty: '' }, known, '-- · 10x'],
  [{ sizing_percent: '0.05' }, known, '5% ≈ 410.00 USDT · 10x'],
  [{ sizing_percent: '0.05' }, unknown, '5% ≈ -- · 10x'],
  [{ fixed_margin_usdt: '60', max_opening_orders: '3' }, unknown, '每单 60 USDT，最多 3 单 · 10x'],
  [{ fixed_margin_usdt: '60', max_opening_orders: '1' }, unknown, '60 USDT · 10x'],
  [
    { fixed_margin_usdt: '60', max_opening_orders: '5', position_mode: 'lot_pooled', max_lots: '2' },
    unknown,
    '每单 60 USDT，最多 2 单 · 10x',
  ],
  // These lots would count in another position mode.
  [{ fixed_margin_usdt: '60', position_mode: 'one_way', max_lots: '2' }, unknown, '60 USDT · 10x'],
])('an opening of %j with %j puts in %s', (size, market, sum) =>
  expect(instanceSum({ symbol: 'ETHUSDT', leverage: '10', ...size }, market)).toBe(sum),
)

// Funds equal to the margin are enough: 500 against 500, or 100% of 600. Two ETH need 2 × 3420 /
// 10 = 684, more than 600. With no funds, 10% comes to a margin of 0, so only the check for `funds
// <= 0` finds the shortage.
test.each([
  [{ fixed_margin_usdt: '500' }, 500, false],
  [{ fixed_margin_usdt: '500' }, 499.9, true],
  [{ fixed_notional_usdt: '5000' }, 499, true],
  [{ fixed_qty: '2' }, 600, true],
  [{ sizing_percent: '1' }, 600, false],
  [{ sizing_percent: '0.1' }, 0, true],
])('an opening of %j with %s USDT available lacks money: %s', (size, funds, isShort) => {
  // The rows name no sizing mode, so it has to follow from the field that is filled in.
  const margin = openingMargin({ symbol: 'ETHUSDT', leverage: '10', ...size }, { price: 3420, funds })
  expect(isTooLittle(funds, margin)).toBe(isShort)
})

// The percentages add up to 14, and 14% of 8200 is 1,148. A maximum of 900 lies below that and
// replaces it, with no percentage shown.
test.each([
  [{ funding: { mode: 'fixed' }, batch_values: [50, '30.5'] }, '80.5 USDT · 5x'],
  [
    { funding: { mode: 'account_percentage' }, batch_generation: { costs: [2, 4, 8] } },
    '14% ≈ 1,148.00 USDT · 5x',
  ],
  [
    {
      funding: { mode: 'account_percentage' },
      batch_generation: { costs: [2, 4, 8] },
      max_total_cost_usdt: 900,
    },
    '900 USDT · 5x',
  ],
  [{}, '-- · 5x'],
])('a cycle of the martingale %j puts in %s', (martingale, sum) =>
  expect(martingaleSum({ martingale }, 8200, '5')).toBe(sum),
)

// An instance's own margin counts along with the available funds: (200 + 300) × 10% = 50. If the
// account uses no margin, those 300 must lie elsewhere, and only 200 × 10% = 20 remains.
test.each([
  ['a new strategy', '', '10% ≈ 20.00 USDT'],
  ['one that has positions', 'i1', '10% ≈ 50.00 USDT', '400'],
  ['one that has left its positions on another account', 'i1', '10% ≈ 20.00 USDT', '0'],
])(
  '%s (%s) puts in a share of what it has and what is available: %s',
  async (_, holder, text, margin = '') => {
    // The row is the same in the three cases; it matters only if `holder` names its id.
    const row = { instance_id: 'i1', positions: { attribution: 'instance_ledger', margin_usdt: '300' } }
    vi.mocked(bitgetApi.getPortfolioOverview).mockResolvedValue({
      data: { available_usdt: '200', margin_used_usdt: margin },
    })
    vi.mocked(bitgetApi.getMyStrategies).mockResolvedValue({ data: { items: [row] } })
    const values = { sizing_mode: 'equity_percent', sizing_percent: '0.1' }
    const sum = mount(OrderSum, { props: { values, credentialId: '61', holder } })
    await flushPromises()
    expect(sum.text()).toContain(text)
  },
)

// The batches need 100 + 200 = 300. With 299 a cycle can start but not be completed, which gets
// another message than an account with nothing.
test.each([
  ['299', '不够投入全部档位。'],
  ['300', '300 USDT · 5x'],
  ['0', '不够开仓。'],
])('a martingale of 300 USDT on an account with %s says: %s', async (available_usdt, text) => {
  vi.mocked(bitgetApi.getPortfolioOverview).mockResolvedValue({ data: { available_usdt } })
  const data = { martingale: { funding: { mode: 'fixed' }, batch_values: [100, 200] } }
  // The cast lets a bare `data` stand for a loaded martingale, without its other members.
  const props = { values: { leverage: '5' }, credentialId: '61', martingale: { data } as Loaded<object> }
  const sum = mount(OrderSum, { props })
  await flushPromises()
  expect(sum.text().endsWith(text)).toBe(true)
})

// What the instance already holds counts as money for it: 0 + 300 is enough, 50 + 200 is not. If
// its margin is unknown, there is no warning, since the 50 alone don't prove a shortage.
test.each([
  ['a new strategy', '', '299', '', true],
  ['a new strategy', '', '300', '', false],
  ['one that has positions', 'i1', '0', '300', false],
  ['one that has positions', 'i1', '50', '200', true],
  ['one that has none', 'i1', '299', '0', true],
  ['one that may have some', 'i1', '50', '', false],
])(
  '%s (%s) puts in 300: with %s USDT available and "%s" there, that is too much: %s',
  async (_, holder, available_usdt, margin_usdt, warns) => {
    const positions = { attribution: 'instance_ledger', margin_usdt }
    vi.mocked(bitgetApi.getPortfolioOverview).mockResolvedValue({ data: { available_usdt } })
    // Here the list is the data itself, while the test above has it under `items`; both forms must
    // be read.
    vi.mocked(bitgetApi.getMyStrategies).mockResolvedValue({ data: [{ instance_id: 'i1', positions }] })
    const values = { sizing_mode: 'margin', fixed_margin_usdt: '300' }
    const sum = mount(OrderSum, { props: { values, credentialId: '61', holder } })
    await flushPromises()
    expect(sum.text().includes('不够开仓')).toBe(warns)
  },
)
