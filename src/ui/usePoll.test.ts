import { afterEach, expect, test, vi } from 'vitest'
import { nextTick, type Ref } from 'vue'
import { usePoll } from './usePoll'

const page = vi.hoisted(() => ({}) as { visible: Ref<boolean> })
vi.mock('@/platform/pages', async () => {
  const { ref } = await import('vue')
  page.visible = ref(true)
  return { usePage: () => page }
})

afterEach(() => vi.useRealTimers())

test('a poll waits for the answer before it, and rests while the page is hidden', async () => {
  vi.useFakeTimers()
  let answer!: () => void
  const ask = vi.fn<() => Promise<void>>(() => new Promise((resolve) => (answer = resolve)))
  usePoll(ask, { every: 1000 })

  await vi.advanceTimersByTimeAsync(5000)
  expect(ask).toHaveBeenCalledTimes(1)
  // Also when the page was hidden and shown meanwhile.
  page.visible.value = false
  await nextTick()
  page.visible.value = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(ask).toHaveBeenCalledTimes(1)

  answer()
  await vi.advanceTimersByTimeAsync(1000)
  expect(ask).toHaveBeenCalledTimes(2)

  page.visible.value = false
  answer()
  await vi.advanceTimersByTimeAsync(5000)
  expect(ask).toHaveBeenCalledTimes(2)
  expect(vi.getTimerCount()).toBe(0)
})
