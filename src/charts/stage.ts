import type { AutoscaleInfoProvider, IChartApiBase } from 'lightweight-charts'
import { layoutOf } from './layout'
import type { Band, Scene } from './scene'
import { scaleAround, ticksBetween } from './scale'
import { isLower } from './series'
import { candlesOf, EMPTY_VALUE, type Candle, type ChartValue, type ZoomWindow } from './value'
import { slotOf, type View } from './window'

/** What is in view and where, at the start of a gesture. */
export interface HeldView extends View {
  left: number
  bottom: number
}

/** The least between two lines of the grid, in px. */
const LINE_GAP = 36

/** Knows where everything is on the chart: the areas of the plot, their scales and the points in view. */
export function createStage(chart: IChartApiBase<number>, widthOf: (text: string) => number) {
  let value = EMPTY_VALUE
  let candles: readonly Candle[] | null = null
  let width = 0
  let height = 0
  let layout = layoutOf(value, width, height, widthOf)
  let shown: ZoomWindow = { start: 0, end: 0 }

  /** Candles and a single point have room on both sides; a line runs from edge to edge. */
  const isInset = () => candles !== null || value.count === 1

  const view = (): HeldView => ({
    ...shown,
    width: layout.right - layout.left,
    inset: isInset(),
    left: layout.left,
    bottom: (candles ? layout.lower : layout.main).bottom,
  })

  const has = (lower: boolean) => value.series.some((series) => isLower(series) === lower)
  const axisOf = (lower: boolean) => (lower ? value.lowerAxis : value.axis) ?? {}
  const scaleOf = (lower: boolean) => chart.priceScale(lower ? 'lower' : 'right')

  function bandOf(lower: boolean): Band | null {
    const range = has(lower) ? scaleOf(lower).getVisibleRange() : null
    if (!range) return null
    const { from: low, to: high } = range
    const { top, bottom } = lower ? layout.lower : layout.main
    const axis = axisOf(lower)
    return {
      top,
      bottom,
      axis,
      ticks: ticksBetween(low, high, lower ? 2 : Math.round((bottom - top) / LINE_GAP), axis.step),
      // The engine counts its lowest pixel as 0.
      toY: (value) => bottom - 1 - ((value - low) / (high - low || 1)) * (bottom - 1 - top),
    }
  }

  return {
    view,

    take(next: ChartValue) {
      value = next
      candles = candlesOf(next)
    },
    get shown() {
      return shown
    },
    look(window: ZoomWindow) {
      shown = window
    },
    resize(nextWidth: number, nextHeight: number) {
      width = nextWidth
      height = nextHeight
    },

    /** Computes the layout and tells the engine, when it has changed or the engine's scales are new. */
    arrange(isNew: boolean) {
      const before = layout
      layout = layoutOf(value, width, height, widthOf)
      if (!isNew && layout.height === before.height && layout.main.bottom === before.main.bottom) return
      for (const lower of [false, true].filter(has)) {
        const { top, bottom } = lower ? layout.lower : layout.main
        scaleOf(lower).applyOptions({ scaleMargins: { top: top / height, bottom: 1 - bottom / height } })
      }
    },

    /** All series get the margins of the first: with its own, an average would squeeze the candles. */
    scaleFor(lower: boolean): AutoscaleInfoProvider {
      const first = value.series.find((series) => isLower(series) === lower)!
      return (read) => {
        const seen = read()?.priceRange
        if (!seen) return null
        const [minValue, maxValue] = scaleAround(seen.minValue, seen.maxValue, first, axisOf(lower))
        return { priceRange: { minValue, maxValue } }
      }
    },

    /** The view as the engine counts it: across its whole width, from the first point that it has. */
    rangeFrom(firstPoint: number): { from: number; to: number } {
      const slot = slotOf(view())
      // Measured from the engine's right edge, less a pixel.
      const lastPoint = layout.right - (isInset() ? slot / 2 : 0)
      const to = shown.end - firstPoint - 0.5 + (width - 1 - lastPoint) / slot
      return { from: to - width / slot + 1, to }
    },

    /** One frame; null while the engine has no scale. */
    scene(more: Pick<Scene, 'colors' | 'joined' | 'mark'>): Scene | null {
      const main = bandOf(false)
      if (!main) return null
      const { start, end } = shown
      const slot = slotOf(view())
      // A candle counts while its middle is in view. For a line, 0.01 allows for rounding errors.
      const half = isInset() ? 0.5 : 0.01
      return {
        ...layout,
        ...more,
        value,
        candles,
        main,
        lower: bandOf(true),
        first: Math.max(0, Math.ceil(start - half)),
        last: Math.floor(end + half),
        slot,
        toX: (index) => layout.left + (index - start + (isInset() ? 0.5 : 0)) * slot,
        widthOf,
      }
    },
  }
}
