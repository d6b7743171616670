/*
 * Checks whether `leave` runs after its delay, given what happens while it waits or before it was
 * asked for. The page and the foreground flag are mocks that the tests set by hand.
 */
import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakePage } from '@/platform/__mocks__/pages'
import { useLeaveLater } from './useLeaveLater'

/**
 * `vi.mock` moves above the imports, so what its factory uses has to be hoisted too.
 */
const foreground = vi.hoisted(() => ({ value: true }))
vi.mock('@/platform/foreground', () => ({ foreground }))
vi.mock('@/platform/pages')

let scope = effectScope()
const hide = () => void (fakePage.visible.value = false)

beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
  foreground.value = true
  fakePage.visible.value = true
})
afterEach(() => vi.useRealTimers())

test.each([
  ['the user stays', () => {}, 1],
  ['the app is in the background for a while', () => ((foreground.value = false), hide()), 1],
  ['the user has gone to another page', hide, 0],
  ['the page has been closed', () => scope.stop(), 0],
])('%s', async (_, meanwhile, leaves) => {
  const leave = vi.fn<() => void>()
  const settled = scope.run(() => useLeaveLater()(leave, 800))
  // The timer is already set here, as the returned function runs up to its `await` at once.
  // Leaving clears it and resolves the promise, so `await settled` ends either way.
  meanwhile()
  vi.advanceTimersByTime(800)
  await settled
  expect(leave).toHaveBeenCalledTimes(leaves)
})

test.each([
  ['the page was covered', hide, 0],
  ['the page was closed', () => scope.stop(), 0],
  ['the page was covered and is back', () => (hide(), (fakePage.visible.value = true)), 1],
])('%s before there was a reason to leave', async (_, earlier, leaves) => {
  const leave = vi.fn<() => void>()
  const leaveLater = scope.run(() => useLeaveLater())!
  earlier()
  const settled = leaveLater(leave, 800)
  vi.advanceTimersByTime(800)
  await settled
  expect(leave).toHaveBeenCalledTimes(leaves)
})
