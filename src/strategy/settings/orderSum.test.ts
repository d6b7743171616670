/*
 * Checks the text that says how much money a strategy puts in, from the worth of one order to the
 * limit on how many can be in play. The first table gives no trade mode, so no limit applies and
 * just the conversion to USDT shows. The second keeps the order at 60 USDT and varies the limits,
 * and the last test joins both.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import type { TradeMode } from './options'
import type { OrderInputMode } from './orderSize'
import { orderSum } from './orderSum'

beforeAll(() => applyAppLocale('en'))

// Coins are worth their price divided by the leverage: 0.5 ETH × 3420 / 10 = 171.00 USDT.
test.each<[OrderInputMode, string, string, { percent?: string; symbol?: string; price?: number | null }]>([
  ['quote', '100', '100 USDT · 10x', { price: null }],
  ['cost', '1250.50', '1,250.5 USDT · 10x', { price: null }],
  ['percent', '117.2', '12.5% ≈ 117.20 USDT · 10x', { percent: '12.5', price: null }],
  ['percent', '', '12.5% ≈ -- · 10x', { percent: '12.5', price: null }],
  ['base', '0.5', '0.5 ETH ≈ 171.00 USDT · 10x', {}],
  ['base', '0.5', '0.5 ETH ≈ -- · 10x', { price: null }],
  ['contracts', '50', '50 contracts ≈ 17.10 USDT · 10x', {}],
  ['contracts', '1', '1 contract ≈ 0.34 USDT · 10x', {}],
  // The size of its contracts isn't known.
  ['contracts', '50', '50 contracts ≈ -- · 10x', { symbol: 'BNB/USDT' }],
])('an order by %s of "%s" puts in %s', (mode, amount, sum, options) => {
  // A default replaces undefined but not null, so `price: null` really reaches `orderSum` as an
  // unknown price.
  const { percent = '', symbol = 'ETH/USDT', price = 3420 } = options
  expect(orderSum({ symbol, leverage: '10', order: { mode, amount, percent } }, price)).toBe(sum)
})

// Separated modes count positions, combined ones orders. A limit of 0 means any number, while 1
// adds no words.
test.each<[TradeMode, string, string, string]>([
  ['isolated_separated', '1', '10', '60 USDT · 10x'],
  ['isolated_separated', '3', '10', '60 USDT each, up to 3 positions · 10x'],
  ['cross_separated', '0', '10', '60 USDT each, any number of positions · 10x'],
  ['cross_combined', '1', '10', '60 USDT each, up to 10 orders · 10x'],
  ['isolated_combined', '3', '1', '60 USDT · 10x'],
  ['isolated_combined', '3', '0', '60 USDT each, any number of orders · 10x'],
  ['isolated_combined', '3', '', '60 USDT · 10x'],
])(
  'with %s, %s positions and %s orders, a strategy puts in %s',
  (tradeMode, maxPositions, maxOrders, sum) => {
    const order = { mode: 'quote', amount: '60', percent: '' } as const
    const form = { symbol: 'ETH/USDT', leverage: '10', order, tradeMode, maxPositions, maxOrders }
    expect(orderSum(form, null)).toBe(sum)
  },
)

test('what counts in coins keeps its worth in USDT, and an unknown amount has no limit', () => {
  const limits = { tradeMode: 'isolated_combined', maxOrders: '4' } as const
  const sumOf = (amount: string, mode: OrderInputMode) =>
    orderSum({ symbol: 'ETH/USDT', leverage: '10', order: { mode, amount, percent: '' }, ...limits }, 3420)
  expect(sumOf('0.5', 'base')).toBe('0.5 ETH ≈ 171.00 USDT each, up to 4 orders · 10x')
  // `inPlay` returns "--" before it looks at the limit of 4, but the leverage is still appended.
  expect(sumOf('', 'quote')).toBe('-- · 10x')
})
