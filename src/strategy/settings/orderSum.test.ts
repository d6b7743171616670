import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import type { OrderInputMode } from './orderSize'
import { orderSum } from './orderSum'

beforeAll(() => applyAppLocale('en'))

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
  const { percent = '', symbol = 'ETH/USDT', price = 3420 } = options
  expect(orderSum({ symbol, leverage: '10', order: { mode, amount, percent } }, price)).toBe(sum)
})
