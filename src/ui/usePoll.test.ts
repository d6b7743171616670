/*
 * Drives `usePoll` with fake timers and an `ask` that stays pending until the test calls `answer`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { fakePage } from '@/platform/__mocks__/pages'
import { usePoll } from './usePoll'

vi.mock('@/platform/pages')

afterEach(() => vi.useRealTimers())

test('a poll waits for the answer before it, and rests while the page is hidden', async () => {
  vi.useFakeTimers()
  let answer!: () => void
  const ask = vi.fn<() => Promise<void>>(() => new Promise((resolve) => (answer = resolve)))
  usePoll(ask, { every: 1000 })

  await vi.advanceTimersByTimeAsync(5000)
  expect(ask).toHaveBeenCalledTimes(1)
  // Also when the page was hidden and shown meanwhile.
  fakePage.visible.value = false
  // Lets the watcher see the page hidden; otherwise both changes would merge into none and the
  // poll wouldn't restart.
  await nextTick()
  fakePage.visible.value = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(ask).toHaveBeenCalledTimes(1)

  answer()
  await vi.advanceTimersByTimeAsync(1000)
  expect(ask).toHaveBeenCalledTimes(2)

  fakePage.visible.value = false
  // The answer comes after hiding, so the ended loop must not set another timer.
  answer()
  await vi.advanceTimersByTimeAsync(5000)
  expect(ask).toHaveBeenCalledTimes(2)
  expect(vi.getTimerCount()).toBe(0)
})
