/*
 * Checks when a gesture on the chart keeps the page from scrolling. The test calls the listeners
 * of `useFingers` directly with made-up touches, then sends a cancelable `touchmove` to the window
 * to see whether something prevents it.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { useFingers } from './useFingers'

const nothing = () => {}
const rest = () => false
const events = { hold: nothing, drag: nothing, tap: nothing, rest, start: nothing, end: nothing }

/**
 * The places are the fingers still down, so a call with none means that the last one has lifted.
 */
const touch = (...places: number[]) =>
  ({
    currentTarget: document.body,
    targetTouches: places.map((clientX) => ({ clientX, clientY: 0 })),
    preventDefault: nothing,
  }) as unknown as TouchEvent

/** Whether a finger anywhere on the page could scroll it. */
function canScroll() {
  const move = new Event('touchmove', { cancelable: true })
  window.dispatchEvent(move)
  return !move.defaultPrevented
}

test('the page stands still while a finger moves the chart, and 180 ms longer', () => {
  vi.useFakeTimers()
  let listeners!: ReturnType<typeof useFingers>['listeners']
  const chart = mount({
    setup() {
      listeners = useFingers(() => 8, events).listeners
      return () => null
    },
  })
  listeners.touchstart(touch(0))
  listeners.touchmove(touch(7))
  // 7 px is within the reach of 8, so the gesture hasn't taken the finger yet.
  expect(canScroll()).toBe(true)
  listeners.touchmove(touch(20))
  expect(canScroll()).toBe(false)
  listeners.touchend(touch())
  vi.advanceTimersByTime(179)
  expect(canScroll()).toBe(false)
  vi.advanceTimersByTime(1)
  expect(canScroll()).toBe(true)

  listeners.touchstart(touch(0))
  listeners.touchmove(touch(20))
  // Unmounting in the middle of a drag must free the page at once, without waiting for the timer.
  chart.unmount()
  expect(canScroll()).toBe(true)
  vi.useRealTimers()
})
