/*
 * Checks the limits of time and distance within which a resting finger is a long press, with fake
 * timers and touch events reduced to their coordinates.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { useLongPress } from './useLongPress'

const touchAt = (x: number, y: number) => ({ touches: [{ clientX: x, clientY: y }] }) as unknown as TouchEvent

test('a finger that rests is a long press, one that moves or leaves is none', () => {
  vi.useFakeTimers()
  const pressed = vi.fn<(subject: string, at: object) => void>()
  const on = effectScope().run(() => useLongPress(pressed))!('it')

  on.onTouchstartPassive(touchAt(50, 60))
  // 10 px along both axes is just within the tolerance. The press still counts, and it reports
  // where the finger came down, not where it is now.
  on.onTouchmovePassive(touchAt(60, 50))
  vi.advanceTimersByTime(499)
  expect(pressed).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(pressed).toHaveBeenCalledWith('it', { x: 50, y: 60 })

  pressed.mockClear()
  // 11 px along one axis is too far, and so the timer is cleared, just as when the finger lifts.
  for (const leave of [() => on.onTouchmovePassive(touchAt(61, 60)), on.onTouchend]) {
    on.onTouchstartPassive(touchAt(50, 60))
    leave()
    vi.advanceTimersByTime(600)
  }
  expect(pressed).not.toHaveBeenCalled()
  vi.useRealTimers()
})
