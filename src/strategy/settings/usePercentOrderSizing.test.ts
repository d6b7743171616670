/*
 * Runs the order sizing against a faked client, with 87.65 USDT available and a price of 50,000
 * unless a test says otherwise. The tests change the form, the balance or the share, and then read
 * the order that the watchers have written back. Those run later, hence the `nextTick` after a
 * change to the form or the balance.
 */
import { effectScope, nextTick, reactive, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { forgetWeexBalance, getWeexUsdtBalance } from '@/account/weexBalance'
import { client } from '@/api/client'
import type { StrategyConfigForm } from './form'
import { typeOrderAmount } from './orderSize'
import { DEFAULT_START_FORM } from './startForm'
import { usePercentOrderSizing } from './usePercentOrderSizing'

vi.mock('@/platform/pages')

let scope: EffectScope
/**
 * A function, so that a test can change or fail the reply after the client has been mocked.
 */
let balance: () => unknown

// The last balance is kept outside the composable, so it must be forgotten, or a test would start
// with that of the one before.
beforeEach(() => {
  scope = effectScope()
  forgetWeexBalance()
  balance = () => ({ data: { available: '87.65' } })
  vi.spyOn(client, 'get').mockImplementation(async (path) =>
    String(path).includes('usdt-balance') ? balance() : { data: [{ symbol: 'BTCUSDT', last_price: 50_000 }] },
  )
})
// Stops the watchers, which belong to no component here.
afterEach(() => scope.stop())

async function sizing(order: StrategyConfigForm['order'], isLocked = () => false) {
  const form = reactive<StrategyConfigForm>({ ...DEFAULT_START_FORM, order })
  const sized = scope.run(() => usePercentOrderSizing(form, { isLocked }))!
  // The amount is only final once the balance has loaded and the price is there.
  await vi.waitFor(() => expect(sized.balance.loading || sized.price === null).toBe(false))
  return { form, sized }
}

test('a share of the balance is worked out anew with each share, and begins with a tenth', async () => {
  const { form, sized } = await sizing({ mode: 'percent', amount: '500', percent: '' })
  // A tenth of 87.65 is 8.765. The old amount of 500 counts for nothing, because it came without a
  // share.
  expect(form.order).toEqual({ mode: 'percent', percent: '10', amount: '8.765' })
  sized.takeShare(25)
  expect(form.order.amount).toBe('21.9125')
  sized.takeShare(0)
  expect(form.order.amount).toBe('0')
})

test('in coins the amount of a share follows the leverage, until the user types one', async () => {
  const { form } = await sizing({ mode: 'base', amount: '2', percent: '50' })
  // Half of 87.65 is 43.825; with a leverage of 10 that is 438.25 USDT, or 0.008765 coins at
  // 50,000. Twice the leverage gives twice the coins.
  expect(form.order).toEqual({ mode: 'base', amount: '0.008765', percent: '50' })
  form.leverage = '20'
  await nextTick()
  expect(form.order).toEqual({ mode: 'base', amount: '0.01753', percent: '50' })
  form.order = typeOrderAmount(form.order, '0.5')
  form.leverage = '20'
  await nextTick()
  expect(form.order.amount).toBe('0.5')
})

test('a locked order keeps its share and follows the balance', async () => {
  const { form } = await sizing({ mode: 'percent', amount: '500', percent: '20' }, () => true)
  expect(form.order).toEqual({ mode: 'percent', percent: '20', amount: '17.53' })
  balance = () => ({ data: { available: 100 } })
  // Asked for outside the composable, the new balance still arrives, because the available money
  // is read from the shared last balance. A fifth of 100 is 20.
  await getWeexUsdtBalance({ forceRefresh: true })
  await nextTick()
  expect(form.order.amount).toBe('20')
})

// With nothing available, the total decides: money elsewhere in the account calls for a transfer,
// while a total of 0 or none calls for a deposit.
test.each([
  [{ available: 0, total: 0 }, 'deposit'],
  [{ available: 0, total: 50 }, 'transfer'],
  [{ available: 0 }, 'deposit'],
  [{ available: 5 }, ''],
])('an account with %j needs "%s"', async (data, missing) => {
  balance = () => ({ data })
  const { sized } = await sizing({ mode: 'quote', amount: '1', percent: '' })
  expect(sized.missing).toBe(missing)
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
  // The share stays, so that an amount can be worked out again once there is a balance.
  expect(form.order).toEqual({ mode: 'percent', percent: '20', amount: '' })
})

test('a stored order needs no balance until the user changes it', async () => {
  balance = () => ({ data: { available: 0, total: 900 } })
  const stored = { mode: 'percent', amount: '500', percent: '20' } as const
  // A copy, since the order is compared with the stored one by its content.
  const form = reactive<StrategyConfigForm>({ ...DEFAULT_START_FORM, order: { ...stored } })
  const sized = scope.run(() => usePercentOrderSizing(form, { stored: () => stored }))!
  await vi.waitFor(() => expect(sized.available).toBe(0))
  await nextTick()
  expect(form.order).toEqual(stored)
  expect(sized.missing).toBe('')
  // From here on the order differs from the stored one, so the empty balance counts: the amount is
  // 0, and the total of 900 calls for a transfer.
  sized.takeShare(25)
  expect(form.order.amount).toBe('0')
  expect(sized.missing).toBe('transfer')
})
