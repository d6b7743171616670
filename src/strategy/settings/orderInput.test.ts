/*
 * Checks how the mode of an order's size is recognised, labelled and sent to the service, and how
 * numbers and estimates come out. Labels are made in a locale and resolved back to their mode,
 * while the table of modes covers the cases where only the unit or the amounts can decide. The
 * estimates all start from `tenPercent`, and each row overrides just what it is about.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import {
  baseCoinOf,
  formatDecimal,
  formatOrderPercent,
  orderInputModeOptions,
  resolveOrderInputMode,
  toOrderInputWire,
} from './orderInput'
import { estimateOrderSize } from './percentSizing'

test.each(['en', 'zh-Hans'])(
  'every option in %s is known again by its label, whatever the coin',
  async (locale) => {
    await applyAppLocale(locale)
    // ETH is among the coins that the resolver knows by name. ADA is not, so "By ADA" is
    // recognised only by its beginning, as a "by" text that mentions neither USDT nor contracts.
    // Percent and cost have to be tested before that, or "By Cost" would count as coins.
    for (const coin of ['ETH/USDT', 'ADA/USDT'])
      for (const option of orderInputModeOptions(coin, { includePercent: true })) {
        expect(resolveOrderInputMode(option.label)).toBe(option.value)
        // Pickers may hand over a list with an option, which is unwrapped down to its `value`.
        expect(resolveOrderInputMode([{ value: option.value }])).toBe(option.value)
      }
  },
)

test('the options name the coin, and offer a share only where asked to', async () => {
  await applyAppLocale('en')
  const options = [
    orderInputModeOptions('eth/usdt', { includePercent: true }),
    orderInputModeOptions('eth/usdt'),
  ]
  expect(options.map((list) => list.map(({ label }) => label))).toEqual([
    ['By ETH', 'By USDT', 'By Percentage', 'By Contracts', 'By Cost'],
    ['By ETH', 'By USDT', 'By Contracts', 'By Cost'],
  ])
  // An empty symbol still needs a coin for the label, so BTC stands in.
  expect(baseCoinOf('')).toBe('BTC')
})

// A percentage above 0 wins over margin and cost, and a cost decides only without a margin. With
// "quantity" and no unit the order is in contracts, but with nothing at all it is in USDT.
test.each([
  // mode, unit, margin, cost, percent
  [['quantity', 'quote', 5, 5, 10], 'percent'],
  [['quantity', 'quote', '', 5, 0], 'cost'],
  [['quantity', 'quote', 5, 5, 0], 'quote'],
  [['quantity', 'base'], 'base'],
  [['quantity', 'contracts'], 'contracts'],
  [['quantity'], 'contracts'],
  [['', '', '', '', 0], 'quote'],
  [['', '', '', 5], 'cost'],
  [['', 'quote', 5, 5], 'quote'],
  [['', 'base'], 'base'],
  [[], 'quote'],
] as const)('%j is an order by %s', (values, mode) => expect(resolveOrderInputMode(...values)).toBe(mode))

test('the service gets a share as an amount in USDT', () => {
  expect(toOrderInputWire('percent')).toEqual({ orderInputMode: 'quantity', orderQuantityUnit: 'quote' })
  // A cost keeps `quote` as its unit, so only the mode tells it from an amount of margin.
  expect(toOrderInputWire('cost')).toEqual({ orderInputMode: 'cost', orderQuantityUnit: 'quote' })
  expect(toOrderInputWire('base')).toEqual({ orderInputMode: 'quantity', orderQuantityUnit: 'base' })
})

test('numbers lose their trailing zeros and nothing else', () => {
  // Fixed decimals remove the noise of 0.1 + 0.2 and avoid an exponent: 0.0000001 becomes
  // "0.00000010" and then loses its last zero.
  expect([100, 12.5, 0.1 + 0.2, 0.0000001, '', 'x'].map((value) => formatDecimal(value, 8))).toEqual([
    '100',
    '12.5',
    '0.3',
    '0.0000001',
    '',
    '',
  ])
  expect([formatOrderPercent(150), formatOrderPercent(33.333), formatOrderPercent('x')]).toEqual([
    '100%',
    '33.33%',
    '0%',
  ])
})

/**
 * 10% of 1000 is 100 USDT of margin. With leverage 5 that is 500 USDT, or 0.01 BTC at 50000, which
 * makes 100 contracts of 0.0001 BTC.
 */
const tenPercent = {
  availableBalance: 1000,
  percent: 10,
  leverage: 5,
  latestPrice: 50000,
  symbol: 'BTC/USDT',
}

test.each([
  ['base', {}, { positionSize: 0.01, initialMargin: null }],
  ['contracts', {}, { positionSize: 100 }],
  ['contracts', { symbol: 'BNB/USDT' }, { positionSize: 0.01 }],
  ['quote', { latestPrice: null }, { quoteAmount: 100, initialMargin: 100, positionSize: null }],
  ['cost', {}, { entryCost: 100, initialMargin: null }],
  ['percent', { percent: 150 }, { initialMargin: 1000 }],
] as const)('a tenth of 1000 USDT by %s with %j', (mode, change, expected) => {
  expect(estimateOrderSize({ ...tenPercent, ...change, mode })).toMatchObject(expected)
})

test.each([{ latestPrice: 0 }, { leverage: '' }, { availableBalance: null }])(
  'there is no estimate with %j',
  (change) => expect(estimateOrderSize({ ...tenPercent, ...change, mode: 'base' })).toBeNull(),
)
