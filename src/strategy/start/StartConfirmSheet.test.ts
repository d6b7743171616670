import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import StartConfirmSheet from './StartConfirmSheet.vue'
import type { StartPlan } from './startPlan'

vi.mock('@/platform/pages')
vi.mock('@/ui/Sheet.vue', () => ({ default: { template: '<div><slot /></div>' } }))

test("the tick for one user's strategy doesn't stay for the next one", async () => {
  const plan: StartPlan = { lead: 'Mia', settings: [], editor: '', isShared: true }
  const sheet = mount(StartConfirmSheet, { props: { plan, starting: false, show: true } })
  const box = sheet.get<HTMLInputElement>('input[type=checkbox]')
  await box.setValue(true)
  await sheet.setProps({ plan: { ...plan, lead: 'Noah' } })
  expect(box.element.checked).toBe(false)
})
