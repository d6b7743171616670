import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useLeaveLater } from './useLeaveLater'

const page = vi.hoisted(() => ({ foreground: { value: true }, hide: () => {} }))

vi.mock('@/platform/foreground', () => ({ foreground: page.foreground }))
vi.mock('@/platform/pages', () => ({ usePage: () => ({ onHide: (run: () => void) => (page.hide = run) }) }))

let scope = effectScope()

beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
  page.foreground.value = true
})
afterEach(() => vi.useRealTimers())

test.each([
  ['the user stays', () => {}, 1],
  ['the app is in the background for a while', () => ((page.foreground.value = false), page.hide()), 1],
  ['the user has gone to another page', () => page.hide(), 0],
  ['the page has been closed', () => scope.stop(), 0],
])('%s', async (_, meanwhile, leaves) => {
  const leave = vi.fn<() => void>()
  const settled = scope.run(() => useLeaveLater()(leave, 800))
  meanwhile()
  vi.advanceTimersByTime(800)
  await settled
  expect(leave).toHaveBeenCalledTimes(leaves)
})
