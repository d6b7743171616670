/*
 * Mounts a small component around `usePlot` and checks what reaches the chart engine: when it is
 * made, which value and window it draws, and when it is resized. The engine, the page's
 * visibility, the `ResizeObserver` and the element's size are all fakes. Tests change `width` and
 * call `resize` to play a new size, and wait for `flushPromises` where the engine has to load
 * first.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick, shallowRef, useTemplateRef } from 'vue'
import { fakePage } from '@/platform/__mocks__/pages'
import { createPlot, type Plot } from './plot'
import { usePlot } from './usePlot'
import type { ChartValue } from './value'

vi.mock('@/platform/pages')
vi.mock('./plot', () => ({ createPlot: vi.fn<typeof createPlot>() }))

// `fakePage` and `engine` are shared, so a chart left mounted would go on drawing into the next
// test's counts.
enableAutoUnmount(afterEach)

const engine = {
  draw: vi.fn<Plot['draw']>(),
  show: vi.fn<Plot['show']>(),
  mark: vi.fn<Plot['mark']>(),
  settle: vi.fn<Plot['settle']>(),
  resize: vi.fn<Plot['resize']>(),
  remove: vi.fn<Plot['remove']>(),
}
const ground = { width: 300, inset: true, left: 0, bottom: 200 }
let width: number
let resize: () => void

beforeEach(() => {
  vi.clearAllMocks()
  // A test that fails while the page is hidden would otherwise leave it so for the next.
  fakePage.visible.value = true
  vi.mocked(createPlot).mockReturnValue({ ...engine, view: () => ({ start: 0, end: 0, ...ground }) })
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(run: () => void) {
        resize = run
      }
      observe() {
        // Reports a size at once. Until one arrives, the chart counts as unseen and the engine
        // isn't loaded.
        resize()
      }
      disconnect() {}
    },
  )
  width = 300
  // Reads the variable at each call, so a test can change the width after mounting.
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockImplementation(() => width)
  vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(200)
})

/** One point a minute, of which the newest five show first. */
const minutes = (from: number, to: number, revision = 1): ChartValue => ({
  count: to - from,
  label: String,
  // The key belongs to the minute, not to the index: minute 100 is at 0 in `minutes(100, 120)` and
  // at 50 in `minutes(50, 122)`.
  key: (index) => from + index,
  series: [],
  window: { start: to - from - 5, end: to - from - 1 },
  revision,
})

function show(first: ChartValue | null) {
  const value = shallowRef(first)
  let plot!: ReturnType<typeof usePlot>
  const Chart = defineComponent(() => {
    const host = useTemplateRef<HTMLElement>('host')
    plot = usePlot(
      host,
      () => ({ name: 'test', value: value.value, mark: null }),
      () => {},
    )
    return () => h('div', { ref: 'host' })
  })
  const chart = mount(Chart)
  return { chart, value, plot: () => plot }
}
const lastDrawn = () => engine.draw.mock.lastCall!

test('of the values that come while the engine loads, the newest is drawn', async () => {
  const { value } = show(minutes(0, 10))
  await nextTick()
  // The load is still under way, so this value starts no second one. `draw` reads the current
  // value once the engine is there.
  value.value = minutes(0, 11)
  await flushPromises()
  expect(engine.draw).toHaveBeenCalledTimes(1)
  expect(lastDrawn()[0]).toBe(value.value)
})

test('a chart that left while its engine loaded is never made', async () => {
  const { chart } = show(minutes(0, 10))
  await nextTick()
  chart.unmount()
  await flushPromises()
  expect(createPlot).not.toHaveBeenCalled()
})

test('nothing is drawn behind another page, and the newest value when the page is back', async () => {
  const { value } = show(minutes(0, 10))
  await flushPromises()
  fakePage.visible.value = false
  for (const end of [11, 12]) {
    value.value = minutes(0, end)
    await nextTick()
  }
  width = 500
  // The new size is noted but not passed on; the draw after the page's return resizes first.
  resize()
  expect(engine.draw).toHaveBeenCalledTimes(1)
  expect(engine.resize).not.toHaveBeenCalled()
  fakePage.visible.value = true
  await nextTick()
  expect(engine.draw).toHaveBeenCalledTimes(2)
  expect(lastDrawn()[0].count).toBe(12)
  expect(engine.resize).toHaveBeenCalledWith(500, 200)
})

test('a chart follows its value until the user moves it; then the same points stay in view', async () => {
  const { value, plot } = show(minutes(100, 120))
  await flushPromises()
  expect(lastDrawn()[1]).toEqual({ start: 15, end: 19 })
  value.value = minutes(100, 121)
  await nextTick()
  expect(lastDrawn()[1]).toEqual({ start: 16, end: 20 })

  // The caller gets whole points, while the chart itself keeps the fractions, as the next draw
  // shows.
  expect(plot().move({ ...ground, start: 3.4, end: 7.4 })).toEqual({ start: 3, end: 7 })
  value.value = minutes(100, 122)
  await nextTick()
  expect(lastDrawn()[1]).toEqual({ start: 3.4, end: 7.4 })
  // Fifty older ones join in front.
  value.value = minutes(50, 122)
  await nextTick()
  // The first key, 100, is now found at index 50, so the view moves by 50: 3.4 becomes 53.4.
  expect(lastDrawn()[1]).toEqual({ start: 53.4, end: 57.4 })

  // Another revision counts as a new view. The user's move is forgotten, and the newest five of 72
  // points show, 67 to 71.
  value.value = minutes(50, 122, 2)
  await nextTick()
  expect(lastDrawn()[1]).toEqual({ start: 67, end: 71 })
})

test('an engine that could not be fetched is asked for again with the next value', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Fails once; later calls return the engine from `beforeEach` again.
  vi.mocked(createPlot).mockImplementationOnce(() => {
    throw new Error('offline')
  })
  const { value, plot } = show(minutes(0, 10))
  await flushPromises()
  expect(plot().state.value).toBe('failed')
  // There is still no plot, so the watcher loads again instead of drawing.
  value.value = minutes(0, 11)
  await flushPromises()
  expect(plot().state.value).toBe('drawn')
})
