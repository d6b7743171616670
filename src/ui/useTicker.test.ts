/*
 * Two tickers run on fake pages under one faked clock, showing that each follows its own page's
 * visibility while both share a single interval.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createFakePage } from '@/platform/__mocks__/pages'
import { usePage } from '@/platform/pages'
import { useTicker } from './useTicker'

vi.mock('@/platform/pages')

afterEach(() => vi.useRealTimers())

test('a hidden page stands still and catches up when it shows; the last one stops the timer', () => {
  vi.useFakeTimers({ now: 0 })
  const [one, other] = [createFakePage(), createFakePage()]
  vi.mocked(usePage).mockReturnValueOnce(one).mockReturnValueOnce(other)
  const [first, second] = [useTicker(), useTicker()]
  vi.advanceTimersByTime(2000)
  expect([first.value, second.value]).toEqual([2000, 2000])

  one.visible.value = false
  vi.advanceTimersByTime(3000)
  expect([first.value, second.value]).toEqual([2000, 5000])
  one.visible.value = true
  // No time passes after the page shows, so 5000 comes from the show callback itself and not from
  // a later tick.
  expect(first.value).toBe(5000)

  one.visible.value = other.visible.value = false
  expect(vi.getTimerCount()).toBe(0)
})
