/*
 * Mounts the order's summary with a mocked client and reads its text: when it warns that the
 * balance falls short, and what an amount in coins is worth. The balance is forgotten before each
 * test, so that a case doesn't meet that of the one before.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { forgetWeexBalance } from '@/account/weexBalance'
import { client } from '@/api/client'
import type { OrderInputMode } from './orderSize'
import OrderSum from './OrderSum.vue'
import { DEFAULT_START_FORM } from './startForm'

vi.mock('@/platform/pages')
enableAutoUnmount(afterEach)
beforeEach(forgetWeexBalance)

// 0.01 BTC at 50,000 is 500 USDT, and 10x leaves 50 to pay: 49.99 falls short, 50 is just enough.
test.each<[OrderInputMode, string, string | null, boolean]>([
  ['quote', '100', '80', true],
  // 0.01 BTC with 10x.
  ['base', '0.01', '49.99', true],
  ['base', '0.01', '50', false],
  ['quote', '100', null, false],
])('an order by %s of %s with %s USDT available warns: %s', async (mode, amount, available, warns) => {
  vi.spyOn(client, 'get').mockImplementation(async (path) =>
    String(path).includes('usdt-balance')
      ? { data: { available } }
      : { data: [{ symbol: 'BTCUSDT', last_price: 50_000 }] },
  )
  const form = { ...DEFAULT_START_FORM, order: { mode, amount, percent: '' } }
  const sum = mount(OrderSum, { props: { form, isNew: true } })
  await flushPromises()
  // `Number(null)` is 0, so the last case looks for 0.00: an unknown balance must not pass for an
  // empty one.
  expect(sum.text().includes(`只有 ${Number(available).toFixed(2)} USDT 可用`)).toBe(warns)
})

// 20 USDT are free in all three cases. A running strategy is measured against the whole account,
// so 300 covers the order and 80 doesn't; a new one is measured against the free 20.
test.each([
  ['running', '300', false],
  ['running', '80', true],
  // What is tied up in other positions can't go in.
  ['new', '300', true],
])('an order of 100 USDT in a %s strategy on an account worth %s warns: %s', async (kind, total, warns) => {
  vi.spyOn(client, 'get').mockResolvedValue({ data: { available: '20', total_usdt: total } })
  const form = { ...DEFAULT_START_FORM, order: { mode: 'quote', amount: '100', percent: '' } } as const
  const sum = mount(OrderSum, { props: { form, isNew: kind === 'new' } })
  await flushPromises()
  expect(sum.text().includes('只有 20.00 USDT 可用')).toBe(warns)
})

test('the worth of an amount in coins keeps up with the price, also without a connection for a while', async () => {
  vi.useFakeTimers()
  const price = vi.fn<() => number | null>().mockReturnValue(50_000)
  vi.spyOn(client, 'get').mockImplementation(async () => ({
    data: [{ symbol: 'BTCUSDT', last_price: price() }],
  }))
  const order = { mode: 'base', amount: '0.01', percent: '' } as const
  const sum = mount(OrderSum, { props: { form: { ...DEFAULT_START_FORM, order } } })
  await flushPromises()
  const texts = [sum.text()]
  // Null makes a reply without a price: the last worth, 60.00, stays until 40,000 arrives.
  for (const later of [60_000, null, 40_000]) {
    price.mockReturnValue(later)
    await vi.advanceTimersByTimeAsync(5000)
    texts.push(sum.text())
  }
  expect(texts.map((text) => /≈ ([\d.]+)/.exec(text)?.[1])).toEqual(['50.00', '60.00', '60.00', '40.00'])
  vi.useRealTimers()
})
