/*
 * Mounts the field on a real launch form, with the API and platform pages mocked, and reads the
 * notes it renders as the form changes.
 */
import { effectScope } from 'vue'
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { actions, record } from '../sampleRecord'
import { useConfigForm } from '../useConfigForm'
import ConfigField from './ConfigField.vue'

vi.mock('@/api/bitget')
vi.mock('@/platform/pages')

test('the notes of an empty field are about the default that applies', async () => {
  const form = effectScope().run(() => useConfigForm({ id: '1', isLaunch: true, isMartingale: false }))!
  const params = { take_profit_margin_ratio: '2.4', stop_loss_margin_ratio: '1.5' }
  form.show(record({ leverage: 30, position_actions: actions({ exit: { params } }) }))
  const field = { key: 'stop_loss_margin_ratio', label: '', unit: 'ratio' }
  const notes = mount(ConfigField, { props: { form, field, errors: {} } })
  // With both emptied, the stored 1.5 and 30 apply: 1.5 / 30 is a 5% price move.
  form.set({ stop_loss_margin_ratio: '', leverage: '' })
  await notes.vm.$nextTick()
  expect(notes.text()).toMatch(/≈\u00a0价格波动 5%.*来不及生效/s)
  // Leverage still falls back to 30, so the stop now sits at 0.6 / 30 = 2%.
  form.set({ stop_loss_margin_ratio: '0.6' })
  await notes.vm.$nextTick()
  expect(notes.text()).not.toContain('来不及生效')
})
