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
  expect(sum.text().includes(`只有 ${Number(available).toFixed(2)} USDT 可用`)).toBe(warns)
})
