/*
 * Plays finger positions into a gesture and checks which callbacks it fires and what `move`
 * answers. All tests share one set of mocks and one `gesture` variable, both renewed before each
 * test, so none inherits a finger or a recorded call. The lists given to `down` and `move` hold
 * the fingers that touch now, while `up` gets those that stay.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createGesture, ownerOf } from './gesture'

// With a reach of 8, one direction must lead by more than 1.15 times: 20 beats 5 * 1.15 = 5.75,
// but 10 against 10 stays below 11.5 and waits for a further move.
test.each([
  [7, 7, 'undecided'],
  [20, 5, 'chart'],
  [10, 10, 'undecided'],
  [5, -30, 'page'],
])('a move of %d, %d belongs to: %s', (dx, dy, owner) => expect(ownerOf(dx, dy, 8)).toBe(owner))

const events = {
  hold: vi.fn<() => void>(),
  drag: vi.fn<() => void>(),
  take: vi.fn<() => void>(),
  tap: vi.fn<() => void>(),
  rest: vi.fn<() => boolean>(),
  end: vi.fn<() => void>(),
}
const at = (x: number, y = 0) => ({ x, y })
let gesture: ReturnType<typeof createGesture>

beforeEach(() => {
  // Return values go too, not only calls: otherwise `rest` would go on answering true after the
  // test that sets it.
  vi.resetAllMocks()
  gesture = createGesture(() => 4, events)
})

test('below its reach a finger moves nothing, from there on it pans by its way from the start', () => {
  gesture.down([at(100)])
  expect(gesture.move([at(103)])).toBe(false)
  expect(events.drag).not.toHaveBeenCalled()
  expect(gesture.move([at(104)])).toBe(true)
  // The owner is not asked for again: 80 px down against 10 across would otherwise go to the page.
  expect(gesture.move([at(90, 80)])).toBe(true)
  expect(events.drag.mock.lastCall).toEqual([[at(100)], [at(90, 80)]])
  expect(events.take).toHaveBeenCalledTimes(1)
})

test('a finger that has scrolled the page never moves the chart, until a second one joins', () => {
  gesture.down([at(100)])
  gesture.move([at(100, 10)])
  expect(gesture.move([at(160, 10)])).toBe(false)
  expect(events.drag).not.toHaveBeenCalled()

  // Two fingers take the chart whatever the owner was, and both are measured from their places at
  // this `down`.
  gesture.down([at(160, 10), at(200, 10)])
  expect(gesture.move([at(150, 10), at(210, 10)])).toBe(true)
  expect(events.drag).toHaveBeenCalledWith([at(160, 10), at(200, 10)], [at(150, 10), at(210, 10)])

  // The finger that stays pans from where it is, without being asked for its direction again.
  gesture.up([at(210, 10)])
  expect(events.end).not.toHaveBeenCalled()
  // Here 4 px across just reaches the least pan, and the 20 px down don't matter as the chart
  // already owns the gesture.
  expect(gesture.move([at(206, 30)])).toBe(true)
  expect(events.drag).toHaveBeenLastCalledWith([at(210, 10)], [at(206, 30)])
  gesture.up([])
  expect(events.end).toHaveBeenCalledTimes(1)
  expect(events.tap).not.toHaveBeenCalled()
})

test('a finger that rests can take the chart, unless it has scrolled the page or is not alone', () => {
  events.rest.mockReturnValue(true)
  gesture.down([at(100)])
  gesture.rest()
  expect(events.rest.mock.calls).toEqual([[at(100)]])
  // The move is taken but drags nothing, as it has no way across.
  expect(gesture.move([at(100, 60)])).toBe(true)
  gesture.up([])

  gesture.down([at(100)])
  gesture.move([at(100, 10)])
  gesture.rest()
  gesture.up([])
  gesture.down([at(100), at(200)])
  gesture.rest()
  gesture.up([])
  gesture.rest()
  // The later three calls stop before the callback: the page owns the first, the second has two
  // fingers, the third has none.
  expect(events.rest).toHaveBeenCalledTimes(1)
})

// The farthest distance counts, not the last one: 14 px is still a tap, 15 px is not, even after
// coming back. The limit of 800 ms is itself too long.
test.each([
  ['a short touch', [at(100), at(102, 3)], 100, false, true],
  ['a flick that has panned a little', [at(100), at(114)], 100, false, true],
  ['a way that came back', [at(100), at(115), at(100)], 100, false, false],
  ['the beginning of a scroll', [at(100), at(100, 10)], 100, false, false],
  ['a long press', [at(100)], 800, false, false],
  ['what the phone has cancelled', [at(100)], 100, true, false],
])('%s: is it a tap?', (_, [start, ...path], time, cancelled, isTap) => {
  // Must come before `down`, which reads the start time from this clock.
  vi.useFakeTimers({ toFake: ['performance'] })
  gesture.down([start!])
  for (const point of path) gesture.move([point])
  vi.advanceTimersByTime(time)
  gesture.up([], cancelled)
  vi.useRealTimers()
  expect(events.tap.mock.calls).toEqual(isTap ? [[start]] : [])
})
