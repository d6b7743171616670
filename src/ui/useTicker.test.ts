import { afterEach, expect, test, vi } from 'vitest'
import { useTicker } from './useTicker'

type Run = () => void
const pages = vi.hoisted((): { show: Run; hide: Run }[] => [])

vi.mock('@/platform/pages', () => ({
  usePage() {
    const self = { show: () => {}, hide: () => {} }
    pages.push(self)
    return { onShow: (run: Run) => (self.show = run), onHide: (run: Run) => (self.hide = run) }
  },
}))

afterEach(() => vi.useRealTimers())

test('a hidden page stands still and catches up when it shows; the last one stops the timer', () => {
  vi.useFakeTimers({ now: 0 })
  const [first, second] = [useTicker(), useTicker()]
  for (const { show } of pages) show()
  vi.advanceTimersByTime(2000)
  expect([first.value, second.value]).toEqual([2000, 2000])

  pages[0]?.hide()
  vi.advanceTimersByTime(3000)
  expect([first.value, second.value]).toEqual([2000, 5000])
  pages[0]?.show()
  expect(first.value).toBe(5000)

  for (const { hide } of pages) hide()
  expect(vi.getTimerCount()).toBe(0)
})
