/*
 * Runs `useConfigForm` without a component, against a mocked API. The tests feed it records
 * through `show` and check which parts it displays, which changes from elsewhere it reports, and
 * which ways of sizing it takes from the catalogue.
 */
import { effectScope, nextTick } from 'vue'
import { expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { instanceConfigCatalogue } from './catalogues'
import { record } from './sampleRecord'
import { useConfigForm } from './useConfigForm'

vi.mock('@/api/bitget')
vi.mock('@/platform/pages')

const LOSS_LIMIT = 'mine_index_pages_bitgetInstanceDailyLossUsdt'

/**
 * The form uses `computed` and `watch`, so it gets an effect scope in place of a component.
 */
const open = () => effectScope().run(() => useConfigForm({ id: '1', isLaunch: false, isMartingale: false }))!

test.each([
  ['a size and exits of its own', record(), [true, true]],
  ['a size alone', record({ position_actions: {} }), [true, false]],
  ['nothing but its batches', { leverage: 5, sizing_mode: null }, [false, false]],
])('a martingale with %s shows these, like any strategy', (name, defaults, shown) => {
  // The row's name serves as the id, so settings kept for one row can't turn up in the next.
  const form = effectScope().run(() => useConfigForm({ id: name, isLaunch: true, isMartingale: true }))!
  form.show(defaults)
  expect([form.hasSize, form.sections.some(({ key }) => key === 'protection')]).toEqual(shown)
  expect(form.values.sizing_percent).toBe(shown[0] ? '0.05' : '')
  // The user may empty them, and fill them in again.
  form.set({ sizing_percent: '', stop_loss_margin_ratio: '', take_profit_margin_ratio: '' })
  expect([form.hasSize, form.sections.some(({ key }) => key === 'protection')]).toEqual(shown)
})

test("the user's own change is no news to him, though it was saved while its answer got lost", async () => {
  const before = record({ leverage: 5, daily_loss_limit_usdt: 100 })
  const form = open()
  form.show(before)
  form.set({ leverage: '7' })
  // The watcher that keeps the user's changes runs only after this tick. Without it, the later
  // form would find nothing to resume.
  await nextTick()
  const now = record({ leverage: 7, daily_loss_limit_usdt: 200 })
  // He may have left to look for it.
  const later = open()
  later.show(now)
  // The later form has already shown `now`, so it needs `before` to tell what is new.
  expect([form.findNews(now), later.findNews(now, before)]).toEqual([[LOSS_LIMIT], [LOSS_LIMIT]])
})

async function offered(...sizing_modes: object[]) {
  vi.mocked(bitgetApi.getInstanceConfigCatalog).mockResolvedValue({ data: { sizing_modes } })
  // Forced, because an answer from an earlier call would otherwise do.
  await instanceConfigCatalogue.get({ force: true })
  return open().sizingModes
}

test('orders are sized in the ways that the service offers, and in all only if it names none', async () => {
  const margin = { mode: 'margin', field: 'fixed_margin_usdt' }
  expect(await offered(margin, { mode: 'quantity', field: 'fixed_qty' })).toEqual(['margin', 'quantity'])
  // An entry without a field, or with an unknown mode, is dropped.
  expect(await offered(margin, { mode: 'quantity' }, { mode: 'by_mood', field: 'mood' })).toEqual(['margin'])
  expect(await offered()).toEqual(['quantity', 'margin', 'notional', 'equity_percent'])
})
