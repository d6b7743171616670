import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import AppButton from './AppButton.vue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a button that starts trading takes no tap before it could be read, and waits again for other words', async () => {
  const taps = vi.fn<() => void>()
  const button = mount(AppButton, { props: { steady: true, onClick: taps }, slots: { default: 'Start' } })
  const tapAfter = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time)
    await button.trigger('click')
    return taps.mock.calls.length
  }
  expect(await tapAfter(700)).toBe(0)
  expect(await tapAfter(300)).toBe(1)

  button.element.querySelector('.label')!.textContent = 'Start with 500 USDT'
  expect(await tapAfter(200)).toBe(1)
  expect(await tapAfter(900)).toBe(2)
})

test('any other button takes its first tap', async () => {
  const taps = vi.fn<() => void>()
  await mount(AppButton, { props: { onClick: taps } }).trigger('click')
  expect(taps).toHaveBeenCalledOnce()
})
