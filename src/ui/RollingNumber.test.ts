/*
 * Replaces the clock and the animation frames, so that the test decides when the figure moves.
 * `frameAt` sets the time and runs the callbacks waiting in `frames`.
 */
import { mount } from '@vue/test-utils'
import { nextTick } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import RollingNumber from './RollingNumber.vue'

let now = 0
let frames: FrameRequestCallback[] = []

beforeEach(() => {
  now = 0
  frames = []
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  vi.stubGlobal('requestAnimationFrame', (run: FrameRequestCallback) => frames.push(run))
  // `push` returns the new length, so an id is its index plus one. The deleted entry leaves a hole
  // that `forEach` skips.
  vi.stubGlobal('cancelAnimationFrame', (id: number) => delete frames[id - 1])
})

async function frameAt(time: number) {
  now = time
  // The list is swapped first, because a callback may ask for its next frame while it runs.
  const due = frames
  frames = []
  due.forEach((run) => run(time))
  await nextTick()
}

test('a figure counts fast at first and slowly at its end, and turns from where it is', async () => {
  const figure = mount(RollingNumber, { props: { value: 0 } })
  expect(figure.text()).toBe('0.00')
  await figure.setProps({ value: 100 })
  await frameAt(300)
  // Halfway through 600 ms, a cubic slowdown gives 100 * (1 - 0.5³) = 87.5. The next turn covers
  // 100 downwards from there, so its halfway point is 0.
  expect(figure.text()).toBe('+87.50')

  await figure.setProps({ value: -12.5 })
  await frameAt(600)
  expect(figure.text()).toBe('0.00')
  await frameAt(900)
  expect(figure.text()).toBe('-12.50')
  expect(frames).toEqual([])
})

test('it stands at once when it was unknown, and for who wants less motion', async () => {
  const figure = mount(RollingNumber, { props: { value: null as number | null, format: 'count' as const } })
  expect(figure.text()).toBe('--')
  await figure.setProps({ value: 1204 })
  expect(figure.text()).toBe('1,204')

  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  await figure.setProps({ value: 7 })
  expect(figure.text()).toBe('7')
})
