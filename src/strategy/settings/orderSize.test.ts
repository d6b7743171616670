/*
 * Checks the size of an order as one value of mode, amount and percentage: how it is recognised,
 * read from records, changed through the fields of a form and estimated from a balance. Rows for
 * the service combine `inUsdt` or `inCoins` with amounts, and `readOrderSize` has to choose one
 * source without mixing two. The tests of the fields then make sure that a number never stays
 * behind under another unit. The estimates start from `tenPercent` and are compared as text.
 */
import { expect, test } from 'vitest'
import { shallowReactive } from 'vue'
import { applyAppLocale } from '@/locale'
import {
  baseCoinOf,
  formatOrderPercent,
  orderInputModeOptions,
  readOrderSize,
  resolveOrderInputMode,
  type OrderInputMode,
  type OrderSize,
} from './orderSize'
import { estimateOrderSize } from './percentSizing'
import { DEFAULT_START_FORM } from './startForm'
import { useOrderFields } from './useOrderFields'

test.each(['en', 'zh-Hans'])(
  'every option in %s is known again by its label, whatever the coin',
  async (locale) => {
    // Labels are translated when the options are built, so the locale has to be set before.
    await applyAppLocale(locale)
    for (const coin of ['ETH/USDT', 'ADA/USDT'])
      for (const option of orderInputModeOptions(coin, { includePercent: true })) {
        expect(resolveOrderInputMode(option.label)).toBe(option.value)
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
  expect(baseCoinOf('')).toBe('BTC')
})

// An amount of 0 counts as missing: margin 0 with cost 5 is an order by cost, and cost 0 without a
// margin falls back to `quote`.
test.each([
  // mode, unit, margin, cost, percent
  [['quantity', 'quote', 5, 5, 10], 'percent'],
  [['quantity', 'quote', '', 5, 0], 'cost'],
  [['quantity', 'quote', 0, 5, 0], 'cost'],
  [['quantity', 'quote', '', 0, 0], 'quote'],
  [['quantity', 'quote', 5, 5, 0], 'quote'],
  [['quantity', 'base'], 'base'],
  [['quantity', 'contracts'], 'contracts'],
  [['quantity'], 'contracts'],
  [['', '', '', '', 0], 'quote'],
  [['', '', '', 5], 'cost'],
  [['', '', '', 0], 'quote'],
  [['', 'quote', 5, 5], 'quote'],
  [['', 'base'], 'base'],
  [[], 'quote'],
] as const)('%j is an order by %s', (values, mode) => expect(resolveOrderInputMode(...values)).toBe(mode))

/**
 * The same pair also stands for a share, which a percentage above 0 gives away.
 */
const inUsdt = { order_input_mode: 'quantity', order_quantity_unit: 'quote' }
const inCoins = { order_input_mode: 'quantity', order_quantity_unit: 'base' }

// A size can lack its amount and still be one: coins without a number give "", and so does USDT
// with 0. Only USDT whose amounts are null or absent gives undefined, so that another record can
// be asked. The tiny amount must not turn into "1.25e-6".
test.each<[object, [OrderInputMode, string, string] | undefined]>([
  [{ ...inCoins, position_count: 1 }, ['base', '', '']],
  [{ ...inCoins, position_count: 1, order_quantity_value: 0.00000125 }, ['base', '0.00000125', '']],
  [{ ...inCoins, order_quantity_value: 0.5, order_quantity_percent: 25 }, ['base', '0.5', '25']],
  [{ ...inUsdt, order_quantity_value: 50, order_quantity_percent: 25 }, ['percent', '50', '25']],
  [{ ...inUsdt, order_quantity_value: 0, initial_margin: 0 }, ['quote', '', '']],
  [{ ...inUsdt, order_quantity_value: null }, undefined],
  [{}, undefined],
  // As earlier versions stored a form.
  [{ orderInputMode: 'base', positionSize: '0.01', initialMargin: '100' }, ['base', '0.01', '']],
  [{ orderInputMode: 'By Cost', entryCost: '50', initialMargin: '100' }, ['cost', '50', '']],
  [{ orderInputMode: 'quote', orderQuantityPercent: '20', initialMargin: '9' }, ['percent', '9', '20']],
  [{ order: { mode: 'contracts', amount: '3', percent: '' } }, ['contracts', '3', '']],
])('the orders of %j are sized by %j', (row, size) => {
  // Without a size the names stay undefined, and `size &&` below then expects undefined itself
  // rather than an empty order.
  const [mode, amount, percent] = size ?? []
  expect(readOrderSize(row)).toEqual(size && { mode, amount, percent })
})

// The name of an amount in the configuration is enough to put it first, even when its value is
// null. With `inCoins` alone there is no such name, so the record is read first and its 100 USDT
// count.
test.each<[string, object, object, object]>([
  [
    'the amount of the configuration counts with its nulls',
    { ...inUsdt, order_quantity_percent: 50, initial_margin: 100 },
    { ...inUsdt, order_quantity_value: 20, order_quantity_percent: null },
    { mode: 'quote', amount: '20', percent: '' },
  ],
  [
    'a configuration in coins without a size does not take the 100 USDT of the record for one',
    { ...inUsdt, order_quantity_value: 100 },
    { ...inCoins, order_quantity_value: null },
    { mode: 'base', amount: '', percent: '' },
  ],
  [
    'a configuration that names no amount leaves the order to the record',
    { ...inUsdt, order_quantity_value: 100 },
    inCoins,
    { mode: 'quote', amount: '100', percent: '' },
  ],
])('%s', (_, row, config, size) => expect(readOrderSize(row, config)).toEqual(size))

// `quote` and `percent` both count margin, so 100 survives that change. Coins, contracts and cost
// are other units, where 100 would be a different order.
test.each([
  ['base', ''],
  ['contracts', ''],
  ['cost', ''],
  ['percent', '100'],
] as const)('ordered by %s, 100 USDT of margin leave the amount "%s"', (mode, amount) => {
  const form = { order: DEFAULT_START_FORM.order }
  const fields = useOrderFields(form)
  fields.mode.value = mode
  expect(form.order).toEqual({ mode, amount, percent: '' })
})

test('a typed amount no longer comes from the balance; the same mode chosen again changes nothing', () => {
  const share: OrderSize = { mode: 'base', amount: '0.02', percent: '25' }
  // Only the replacement of `order` is tracked, and the object itself is not wrapped in a proxy.
  // With a deep `reactive`, `toBe(share)` below would compare a proxy with the original and fail.
  const form = shallowReactive({ order: share })
  const fields = useOrderFields(form)
  fields.mode.value = 'base'
  expect(form.order).toBe(share)
  fields.amount.value = '0.01'
  // The 25% belonged to the calculated 0.02, so it has to go along with it.
  expect(form.order).toEqual({ mode: 'base', amount: '0.01', percent: '' })
  expect(fields.amount.value).toBe('0.01')
})

test('a share is written without zeros at the end, and never above all', () => {
  expect([formatOrderPercent(150), formatOrderPercent(33.333), formatOrderPercent('x')]).toEqual([
    '100%',
    '33.33%',
    '0%',
  ])
})

/**
 * 100 USDT of margin at leverage 5 buy 500 USDT, which is 0.01 BTC at 50000.
 */
const tenPercent = {
  availableBalance: 1000,
  percent: 10,
  leverage: 5,
  latestPrice: 50000,
  symbol: 'BTC/USDT',
}

// Sizes are cut, not rounded: 500 / 70000 is 0.00714285…, which gives 0.007142, and at 50001 the
// 99.998 contracts become 99. The 29% of 100 guards against floating point, where 0.29 * 100 falls
// just short of 29 and a plain cut would lose it. Margin and cost need no price, so `quote` still
// gives 100 without one.
test.each([
  ['base', {}, '0.01'],
  ['contracts', {}, '100'],
  // Never more than the share, and only whole contracts.
  ['contracts', { latestPrice: 50_001 }, '99'],
  ['contracts', { percent: 0.01 }, '0'],
  ['base', { latestPrice: 70_000 }, '0.007142'],
  ['quote', { availableBalance: 100, percent: 29 }, '29'],
  ['quote', { latestPrice: null }, '100'],
  ['cost', {}, '100'],
  ['percent', { percent: 150 }, '1000'],
  // The size of its contracts isn't known.
  ['contracts', { symbol: 'BNB/USDT' }, ''],
  ['base', { latestPrice: 0 }, ''],
  ['base', { leverage: '' }, ''],
  ['base', { availableBalance: null }, ''],
] as const)('a tenth of 1000 USDT by %s with %j is "%s"', (mode, change, size) =>
  expect(estimateOrderSize({ ...tenPercent, ...change, mode })).toBe(size),
)
