import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useLeaveLater } from './useLeaveLater'

const page = vi.hoisted(() => ({ foreground: { value: true }, show: () => {}, hide: () => {} }))

vi.mock('@/platform/foreground', () => ({ foreground: page.foreground }))
vi.mock('@/platform/pages', () => ({
  usePage: () => ({
    onShow: (run: () => void) => (page.show = run),
    onHide: (run: () => void) => (page.hide = run),
  }),
}))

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

test.each([
  ['the page was covered', () => page.hide(), 0],
  ['the page was closed', () => scope.stop(), 0],
  ['the page was covered and is back', () => (page.hide(), page.show()), 1],
])('%s before there was a reason to leave', async (_, earlier, leaves) => {
  const leave = vi.fn<() => void>()
  const leaveLater = scope.run(() => useLeaveLater())!
  earlier()
  const settled = leaveLater(leave, 800)
  vi.advanceTimersByTime(800)
  await settled
  expect(leave).toHaveBeenCalledTimes(leaves)
})
