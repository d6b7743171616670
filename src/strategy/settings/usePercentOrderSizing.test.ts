import { effectScope, nextTick, reactive, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { forgetWeexBalance } from '@/account/weexBalance'
import { client } from '@/api/client'
import type { StrategyConfigForm } from './form'
import { DEFAULT_START_FORM } from './startForm'
import { usePercentOrderSizing } from './usePercentOrderSizing'

vi.mock('@/platform/pages')

let scope: EffectScope
let balance: () => unknown

beforeEach(() => {
  scope = effectScope()
  forgetWeexBalance()
  balance = () => ({ data: { available: '87.65' } })
  vi.spyOn(client, 'get').mockImplementation(async (path) =>
    String(path).includes('usdt-balance') ? balance() : { data: [{ symbol: 'BTCUSDT', last_price: 50_000 }] },
  )
})
afterEach(() => scope.stop())

async function sizing(order: StrategyConfigForm['order'], isLocked = () => false) {
  const form = reactive<StrategyConfigForm>({ ...DEFAULT_START_FORM, order })
  const sized = scope.run(() => usePercentOrderSizing(form, { isLocked }))!
  await vi.waitFor(() => expect(sized.balance.loading || sized.price === null).toBe(false))
  return { form, sized }
}

test('a share of the balance is worked out anew with each share, and begins with a tenth', async () => {
  const { form, sized } = await sizing({ mode: 'percent', amount: '500', percent: '' })
  expect(form.order).toEqual({ mode: 'percent', percent: '10', amount: '8.765' })
  sized.takeShare(25)
  expect(form.order.amount).toBe('21.9125')
  sized.takeShare(0)
  expect(form.order.amount).toBe('0')
})

test('in another unit a share fills the amount in once, and an old share has no say', async () => {
  const { form, sized } = await sizing({ mode: 'base', amount: '2', percent: '30' })
  expect(form.order).toEqual({ mode: 'base', amount: '2', percent: '' })
  sized.takeShare(50)
  expect(form.order).toEqual({ mode: 'base', amount: '0.008765', percent: '' })
})

test('a locked order keeps its share and follows the balance', async () => {
  const { form } = await sizing({ mode: 'percent', amount: '500', percent: '20' }, () => true)
  expect(form.order).toEqual({ mode: 'percent', percent: '20', amount: '17.53' })
})

test.each([
  [{ available: 0, total: 0 }, 'strategy_trade_balance_deposit_guide'],
  [{ available: 0, total: 50 }, 'strategy_trade_balance_transfer_guide'],
  [{ available: 0 }, 'strategy_trade_balance_transfer_guide'],
  [{ available: 5 }, ''],
])('an account with %j is told %j', async (data, guide) => {
  balance = () => ({ data })
  const { sized } = await sizing({ mode: 'quote', amount: '1', percent: '' })
  expect(sized.balanceGuide).toBe(guide)
})

test('without a balance there is no amount, rather than an old one', async () => {
  balance = () => Promise.reject(new Error('down'))
  const form = reactive<StrategyConfigForm>({
    ...DEFAULT_START_FORM,
    order: { mode: 'percent', amount: '500', percent: '20' },
  })
  const sized = scope.run(() => usePercentOrderSizing(form))!
  await vi.waitFor(() => expect(sized.balance.failed).toBe(true))
  await nextTick()
  expect(form.order).toEqual({ mode: 'percent', percent: '20', amount: '' })
})

test('a stored order needs no balance until the user changes it', async () => {
  balance = () => ({ data: { available: 0, total: 900 } })
  const stored = { mode: 'percent', amount: '500', percent: '20' } as const
  const form = reactive<StrategyConfigForm>({ ...DEFAULT_START_FORM, order: { ...stored } })
  const sized = scope.run(() => usePercentOrderSizing(form, { stored: () => stored }))!
  await vi.waitFor(() => expect(sized.available).toBe(0))
  await nextTick()
  expect(form.order).toEqual(stored)
  expect(sized.balanceGuide).toBe('')
  sized.takeShare(25)
  expect(form.order.amount).toBe('0')
  expect(sized.balanceGuide).toBe('strategy_trade_balance_transfer_guide')
})
