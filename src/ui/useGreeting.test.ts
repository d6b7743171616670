/*
 * Checks at which moment a greeting opens and which one of several goes first. Touches, keys and
 * scrolls are sent to the window by hand, and fake timers move the clock around the second that a
 * greeting waits. Each composable runs in an effect scope, whose end takes its greetings out of
 * the queue.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, type EffectScope } from 'vue'

vi.mock('@/platform/pages')

let scope: EffectScope
let useGreeting: typeof import('./useGreeting').useGreeting

/** Each test is a new start of the app. */
beforeEach(async () => {
  // The queue and `hadOffer` are module variables: without a fresh module, an offer that opened in
  // one test would bar those of the next.
  vi.resetModules()
  vi.useFakeTimers()
  scope = effectScope()
  ;({ useGreeting } = await import('./useGreeting'))
  // Imported only after the reset, so it is the same instance whose `isAtRest` the new
  // `useGreeting` reads.
  const { followTouches } = await import('@/platform/rest')
  followTouches()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

const greeting = (offer?: number) => scope.run(() => useGreeting({ offer }))!

const does = (type: string, touches: number[] = []) =>
  window.dispatchEvent(Object.assign(new Event(type), { touches }))
/**
 * `dispatchEvent` returns false only for a cancelled event, and these can't be cancelled, so `&&`
 * simply sends one after the other.
 */
const tap = () => does('touchstart', [1]) && does('touchend')
const scrollAfter = (...times: number[]) => times.forEach((time) => setTimeout(() => does('scroll'), time))
const pass = (time: number) => vi.advanceTimersByTimeAsync(time)

test.each<[rule: string, act: () => unknown, opens: boolean]>([
  ['waits for a first touch', () => does('scroll'), false],
  ['opens a second after a tap', tap, true],
  ['opens a second after a key', () => does('keydown'), true],
  ['waits for the last finger', () => tap() && does('touchend', [1]), false],
  ['waits until a list has stopped', () => tap() && scrollAfter(100, 200, 300), false],
  ['does not wait for a carousel', () => tap() && scrollAfter(600, 700), true],
  ['waits for another touch once the app is back', () => tap() && does('visibilitychange'), false],
  ['waits for another touch on a page to which the app goes back', () => tap() && does('popstate'), false],
])('a greeting %s', async (_, act, opens) => {
  const { show, greet } = greeting()
  greet()
  act()
  await pass(900)
  expect(show.value).toBe(false)
  await pass(200)
  expect(show.value).toBe(opens)
})

test('of all offers one opens until the app starts again, and other greetings follow it', async () => {
  const [second, first, news] = [greeting(2), greeting(1), greeting()]
  // Offer 2 queues first, yet offer 1 opens: the number decides, not the order of `greet()`.
  second.greet()
  first.greet()
  tap()
  await pass(1000)
  expect([first.show.value, second.show.value]).toEqual([true, false])

  news.greet()
  await nextTick()
  expect(news.show.value).toBe(false)
  first.show.value = false
  await nextTick()
  // Neither comes back: `hadOffer` makes `greet()` return at once, and offer 2 left the queue when
  // offer 1 opened.
  first.greet()
  second.greet()
  await nextTick()
  expect([first, second, news].map(({ show }) => show.value)).toEqual([false, false, true])
})
