import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import AppButton from './AppButton.vue'

const isShown = ref(true)
vi.mock('@/platform/pages', async (original) => ({
  ...(await original<typeof import('@/platform/pages')>()),
  useIsShown: () => isShown,
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())
enableAutoUnmount(afterEach)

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

test.each([
  ['goes along with the page', 100, 100, true],
  ['stays at the foot of the screen', 0, 100, true],
  ['is pressed, which makes it smaller', 1, 0, true],
  ['is pushed away by what has come above it', 100, 0, false],
])('a button that %s takes the next tap', async (_, moved, scrolled, takes) => {
  const taps = vi.fn<() => void>()
  const place = document.createElement('div')
  const props = { steady: true, onClick: taps }
  const button = mount(AppButton, { props, attachTo: place })
  const rect = vi.spyOn(button.element, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 300))
  await vi.advanceTimersByTimeAsync(1000)
  rect.mockReturnValue(new DOMRect(0, 300 - moved))
  place.scrollTop = scrolled
  await vi.advanceTimersByTimeAsync(200)
  await button.trigger('click')
  expect(taps).toHaveBeenCalledTimes(Number(takes))
})

test('any other button takes its first tap', async () => {
  const taps = vi.fn<() => void>()
  await mount(AppButton, { props: { onClick: taps } }).trigger('click')
  expect(taps).toHaveBeenCalledOnce()
})

test('in a page that is not shown, nothing looks after the button, and it waits anew when the page is back', async () => {
  const button = mount(AppButton, { props: { steady: true } })
  await vi.advanceTimersByTimeAsync(1000)
  expect(button.attributes('aria-disabled')).toBeUndefined()
  isShown.value = false
  await vi.advanceTimersByTimeAsync(0)
  expect(vi.getTimerCount()).toBe(0)
  isShown.value = true
  await vi.advanceTimersByTimeAsync(500)
  expect(button.attributes('aria-disabled')).toBe('true')
  await vi.advanceTimersByTimeAsync(500)
  expect(button.attributes('aria-disabled')).toBeUndefined()
})
