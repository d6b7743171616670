/*
 * Runs the catch-up animation on fake timers, from a finger's first reported step to its rest.
 */
import { expect, test, vi } from 'vitest'
import { createCatchUp } from './catchUp'

test('the way that a finger went unseen is made up for softly, and in full', () => {
  vi.useFakeTimers()
  const seen: number[] = []
  const catchUp = createCatchUp((_, [finger]) => seen.push(finger!.x))
  const from = [{ x: 0, y: 0 }]
  catchUp.hold()
  catchUp.step(from, [{ x: 16, y: 0 }])
  expect(seen).toEqual([0])
  vi.advanceTimersByTime(70)
  catchUp.step(from, [{ x: 30, y: 0 }])
  // Halfway through the 140 ms, a quarter of the missed 16 px is left: 30 - 4 = 26.
  expect(seen.at(-1)).toBeGreaterThan(20)
  expect(seen.at(-1)).toBeLessThan(30)

  // It rests, or has left.
  vi.advanceTimersByTime(100)
  expect(seen.at(-1)).toBe(30)
  expect(seen).toEqual([...seen].sort((a, b) => a - b))
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})
