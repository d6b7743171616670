import { computed, onBeforeUnmount, onMounted, ref, shallowRef, watch, type Ref } from 'vue'
import { usePage } from '@/platform/pages'
import { useTheme } from '@/platform/theme'
import { readColorsAt } from './colors'
import type { Mark } from './scene'
import type { Plot } from './plot'
import type { HeldView } from './stage'
import type { ChartValue, ZoomWindow } from './value'
import { keepInside, placeOf, readZoomWindow, wholeWindow, type View } from './window'

interface Drawing {
  /** For warnings in the console. */
  name: string
  value: ChartValue | null | undefined
  mark: Mark | null
}

const totalOf = ({ count, blanks = 0 }: ChartValue) => count + blanks

/**
 * Draws a value on an element, and again when the value, the element's size or the theme changes. Hidden charts are
 * drawn when they show again.
 */
export function usePlot(
  host: Readonly<Ref<HTMLElement | null>>,
  drawing: () => Drawing,
  /** A new value has changed what is in view. */
  onJump: () => void,
) {
  const page = usePage()
  const { theme, accent, venue } = useTheme()
  const size = shallowRef({ width: 0, height: 0 })
  const seen = computed(() => page.visible.value && size.value.width > 0 && size.value.height > 0)
  const colors = computed(() => {
    void [theme.value, accent.value, venue.value]
    return host.value && readColorsAt(host.value)
  })
  const state = ref<'waiting' | 'drawn' | 'failed'>('waiting')

  let plot: Plot | undefined
  let fitted = size.value
  let loading = false
  let gone = false
  let drawn: ChartValue | undefined
  let firstKey: number | string | undefined
  let joined = 0
  let shown: ZoomWindow = { start: 0, end: 0 }
  let movedByHand = false

  async function load() {
    if (loading) return
    loading = true
    try {
      const { createPlot } = await import('./plot')
      if (gone || !host.value) return
      fitted = size.value
      plot = createPlot(host.value, fitted.width, fitted.height)
    } catch (error) {
      state.value = 'failed'
      console.warn(`[${drawing().name}] the chart engine did not load`, error)
    } finally {
      loading = false
    }
    draw()
  }

  function fit() {
    if (!plot || fitted === size.value) return
    fitted = size.value
    plot.resize(fitted.width, fitted.height)
  }

  function draw() {
    const { value, mark, name } = drawing()
    if (!plot || !value?.count || !seen.value || !colors.value) return
    try {
      fit()
      const isMoved = place(value)
      plot.draw(value, shown, colors.value, joined)
      if (isMoved) onJump()
      plot.mark(mark)
      drawn = value
      state.value = 'drawn'
    } catch (error) {
      console.warn(`[${name}] the chart could not draw this value`, error)
    }
  }

  /**
   * Decides which part of a new value is in view. The part that the user has moved to stays, even when older points
   * are added in front. Returns whether the view has changed.
   */
  function place(value: ChartValue): boolean {
    if (value === drawn) return false
    const isNewView = !drawn || value.revision !== drawn.revision
    const added = isNewView || firstKey === undefined ? 0 : Math.max(placeOf(firstKey, value), 0)
    if (isNewView) {
      movedByHand = false
      joined = 0
    }
    joined += added
    firstKey = value.key?.(0)
    const before = shown
    shown = movedByHand
      ? keepInside({ start: shown.start + added, end: shown.end + added }, totalOf(value))
      : readZoomWindow(totalOf(value), value.window, value.minSpan)
    return shown.start !== before.start || shown.end !== before.end
  }

  watch([seen, () => drawing().value, colors], () => {
    if (!seen.value) return
    // Loads the engine without waiting for the first value.
    if (plot) draw()
    else void load()
  })
  watch(
    () => drawing().mark,
    (mark) => seen.value && plot?.mark(mark),
  )

  onMounted(() => {
    const observer = new ResizeObserver(() => {
      const { clientWidth = 0, clientHeight = 0 } = host.value ?? {}
      size.value = { width: clientWidth, height: clientHeight }
      // In the same frame as the new size.
      if (seen.value) fit()
    })
    observer.observe(host.value!)
    onBeforeUnmount(() => {
      gone = true
      observer.disconnect()
      plot?.remove()
    })
  })

  return {
    state,
    retry: load,
    /** Null while nothing is drawn. */
    view: (): HeldView | null => (plot && drawn ? plot.view() : null),
    settle: () => plot?.settle(),
    /** Shows a view from a gesture, and returns it in whole points. */
    move(view: View): ZoomWindow {
      const total = totalOf(drawn!)
      movedByHand = true
      shown = keepInside(view, total)
      plot!.show(shown)
      return wholeWindow(view, total, drawn!.minSpan ?? 2)
    },
  }
}
