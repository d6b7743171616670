/*
 * Mounts the confirmation sheet with different props and checks two things that must follow them:
 * the tick for a shared strategy, and the button for leaving the sheet while a start is under way.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import StartConfirmSheet from './StartConfirmSheet.vue'
import type { StartPlan } from './startPlan'

vi.mock('@/platform/pages')
vi.mock('@/ui/Sheet.vue', () => ({ default: { template: '<div><slot /><slot name="foot" /></div>' } }))

test("the tick for one user's strategy doesn't stay for the next one", async () => {
  const plan: StartPlan = { lead: 'Mia', settings: [], editor: '', isShared: true }
  const sheet = mount(StartConfirmSheet, { props: { plan, starting: false, show: true } })
  const box = sheet.get<HTMLInputElement>('input[type=checkbox]')
  await box.setValue(true)
  // The sheet stays mounted and just gets another plan, so the tick has to be cleared by the
  // change itself.
  await sheet.setProps({ plan: { ...plan, lead: 'Noah' } })
  expect(box.element.checked).toBe(false)
})

test('a start can be cancelled until it is sent, and left if its answer takes long', async () => {
  // Set before mounting, so the sheet's waiting time runs on the fake clock.
  vi.useFakeTimers()
  const plan: StartPlan = { lead: 'Mia', settings: [], editor: '' }
  const sheet = mount(StartConfirmSheet, { props: { plan, starting: false, sent: false, show: true } })
  const way = () => {
    const { disabled, textContent } = sheet.get('button').element
    return `${textContent.trim()}${disabled ? ', disabled' : ''}`
  }
  const ways = [way()]
  for (const props of [{ starting: true }, { sent: true }]) {
    await sheet.setProps(props)
    ways.push(way())
  }
  // After five seconds without an answer the button is enabled again, with another text.
  await vi.advanceTimersByTimeAsync(5000)
  expect([...ways, way()]).toEqual(['取消', '取消', '取消, disabled', '先做别的'])
  vi.useRealTimers()
})
