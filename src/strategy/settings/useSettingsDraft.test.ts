/*
 * Checks how a draft of changed settings outlives the form it was typed in, and what becomes of it
 * when the strategy changes or gets locks in the meantime. Opening the same id again stands for a
 * user who comes back, and a new value in `loaded` for a record that has been loaded anew.
 */
import { nextTick, ref } from 'vue'
import { expect, test } from 'vitest'
import { chooseCoin } from './coinAmount'
import { DEFAULT_START_FORM } from './startForm'
import { useSettingsDraft } from './useSettingsDraft'

const share = (amount: string) => ({ mode: 'percent' as const, amount, percent: '25' })
const record = () => ({ ...DEFAULT_START_FORM, step: 0 })

/**
 * Drafts are kept by id beyond a single call, so each test uses an id of its own.
 */
const open = (id: string, source = { form: record(), lockedFields: [] as string[] }) => {
  const loaded = ref(source)
  return { loaded, ...useSettingsDraft('/pages/strategy/edit-strategy', id, record, () => loaded.value) }
}

test('a change of what the platform has locked since is taken back and told, the others stay', async () => {
  const { form, loaded, notices, changes } = open('1')
  Object.assign(form, { leverage: '7', stopLoss: '4', order: { mode: 'quote', amount: '50', percent: '' } })
  // Only the unit is locked: the amount may change.
  loaded.value = { form: record(), lockedFields: ['leverage', 'order_input_mode'] }
  await nextTick()
  // The leverage is taken back because of its lock. The order stays, as it still has the unit of
  // the record.
  expect(changes.value).toEqual({ stopLoss: '4', order: { mode: 'quote', amount: '50', percent: '' } })
  expect(notices.value.hasLost).toBe(true)

  // Now the locked unit itself differs, so the whole order goes back, including its amount.
  form.order = { mode: 'base', amount: '50', percent: '' }
  // A new object with the same content is enough to have the draft checked again.
  loaded.value = { ...loaded.value }
  await nextTick()
  expect(form.order).toEqual(DEFAULT_START_FORM.order)
})

const inCoins = (symbol: string, amount: string, lockedFields: string[] = []) => ({
  form: { ...record(), symbol, order: { mode: 'base' as const, amount, percent: '' } },
  lockedFields,
})

test('coin and amount are kept, taken back and discarded together', async () => {
  const first = open('3', inCoins('ETH/USDT', '0.5'))
  first.form.order = { mode: 'base', amount: '0.6', percent: '' }
  await nextTick()
  // In the meantime, somebody has changed the strategy's coin: nobody wants 0.6 BTC.
  const { form, loaded, notices, undo } = open('3', inCoins('BTC/USDT', '0.01'))
  expect([form.symbol, form.order.amount]).toEqual(['ETH/USDT', '0.6'])
  // Both the coin and the order differ from what the draft was based on.
  expect(notices.value.overtaken).toHaveLength(2)
  undo()
  expect([form.symbol, form.order.amount]).toEqual(['BTC/USDT', '0.01'])

  chooseCoin(form, 'SOL/USDT')
  // An amount in coins means nothing for another coin, so choosing one empties it.
  expect(form.order.amount).toBe('')
  form.order = { mode: 'base', amount: '7', percent: '' }
  // Only the coin is locked, but the amount goes back with it: 7 was meant for SOL, not for BTC.
  loaded.value = inCoins('BTC/USDT', '0.01', ['symbol'])
  await nextTick()
  expect([form.symbol, form.order.amount]).toEqual(['BTC/USDT', '0.01'])
})

test('who comes back finds what he has changed, and may discard it; the balance is no change of his', async () => {
  const source = () => ({ form: { ...record(), order: share('100') }, lockedFields: [] })
  const first = open('2', source())
  // The share is 25 percent both times and only its amount has moved with the balance. The step
  // alone doesn't make a draft either.
  Object.assign(first.form, { order: share('120'), step: 2 })
  await nextTick()
  const second = open('2', source())
  expect([second.notices.value.isResumed, second.form.step]).toEqual([false, 0])

  // With a real change there is a draft, and the step is kept along with it.
  Object.assign(second.form, { leverage: '7', step: 1 })
  await nextTick()
  const third = open('2', source())
  expect(third.notices.value.isResumed).toBe(true)
  expect(third.form).toMatchObject({ leverage: '7', step: 1 })
  third.undo()
  expect(third.notices.value.isResumed).toBe(false)
  expect(third.form).toEqual(source().form)
})
