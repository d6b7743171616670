import { createOptionsChart, type AutoscaleInfoProvider } from 'lightweight-charts'
import type { ColorReader } from './colors'
import { createRuler, layoutOf, TEXT_SIZE } from './layout'
import { paintBehind, paintOver } from './paint'
import type { Band, Mark, Scene } from './scene'
import { scaleAround, ticksBetween } from './scale'
import { addSeries, feedSeries, isLower, lookOf, type EngineSeries } from './series'
import type { Candle, ChartSeries, ChartValue, ZoomWindow } from './value'
import { slotOf, type View } from './window'

/** The drawing engine and all that knows it: fetched when the first chart is about to show. */
export interface Plot {
  /**
   * Draws this part of a value; its ends may lie between two points. `joined` counts the points that have
   * joined in front since the first value.
   */
  draw(value: ChartValue, window: ZoomWindow, colors: ColorReader, joined: number): void
  show(window: ZoomWindow): void
  /** Fingers have left: the time to get ready for the next ones. */
  settle(): void
  mark(mark: Mark | null): void
  resize(width: number, height: number): void
  view(): HeldView
  remove(): void
}

/** What is in view and where, as fingers take hold of it. */
export interface HeldView extends View {
  left: number
  bottom: number
}

const OPTIONS = {
  layout: { background: { color: 'transparent' }, attributionLogo: false },
  grid: { vertLines: { visible: false }, horzLines: { visible: false } },
  crosshair: { mode: 2 },
  rightPriceScale: { visible: false },
  timeScale: {
    visible: false,
    minBarSpacing: 0.001,
    maxBarSpacing: 100_000,
    shiftVisibleRangeOnNewBar: false,
    enableConflation: true,
  },
  handleScroll: false,
  handleScale: false,
  hoveredSeriesOnTop: false,
}

/** The least between two lines of the grid, in px. */
const LINE_GAP = 36

/** The engine draws in even sizes only. */
const even = (length: number) => Math.floor(length / 2) * 2

export function createPlot(host: HTMLElement, hostWidth: number, hostHeight: number): Plot {
  let width = even(hostWidth)
  let height = even(hostHeight)
  const chart = createOptionsChart(host, { ...OPTIONS, width, height })
  const font = `${TEXT_SIZE}px ${getComputedStyle(host).fontFamily}`
  const [canvas, crosshair] = host.querySelectorAll('canvas')
  const pen = canvas!.getContext('2d')!
  const widthOf = createRuler((text) => {
    pen.font = font
    return pen.measureText(text).width
  })
  // A second layer, on which nothing is painted, would go to the screen with every frame.
  crosshair!.style.display = 'none'

  let drawn: { series: ChartSeries; engine: EngineSeries }[] = []
  let value: ChartValue = { count: 0, label: String, series: [] }
  let colors: ColorReader | undefined
  let layout = layoutOf(value, width, height, () => 0)
  let candles: readonly Candle[] | null = null
  let joined = 0
  let shown: ZoomWindow = { start: 0, end: 0 }
  /** What the engine holds of the value: all its work grows with it. */
  let part: ZoomWindow = { start: 0, end: -1 }
  /** What the engine was last told to show: it paints a second frame whenever it is told. */
  let told = ''
  let chosen: Mark | null = null

  /** Candles stand in the middle of their places, and so does a point alone; a line runs from edge to edge. */
  const isInset = () => candles !== null || value.count === 1

  const view = (): HeldView => ({
    ...shown,
    width: layout.right - layout.left,
    inset: isInset(),
    left: layout.left,
    bottom: (candles ? layout.lower : layout.main).bottom,
  })

  const axisOf = (lower: boolean) => (lower ? value.lowerAxis : value.axis) ?? {}

  /** All series of a scale take the room of its first one: an average must not widen that of the candles. */
  function scaleFor(lower: boolean): AutoscaleInfoProvider {
    const first = value.series.find((series) => isLower(series) === lower)!
    return (read) => {
      const seen = read()?.priceRange
      if (!seen) return null
      const [minValue, maxValue] = scaleAround(seen.minValue, seen.maxValue, first, axisOf(lower))
      return { priceRange: { minValue, maxValue } }
    }
  }

  function bandOf(lower: boolean): Band | null {
    if (!drawn.some(({ series }) => isLower(series) === lower)) return null
    const range = chart.priceScale(lower ? 'lower' : 'right').getVisibleRange()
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

  function scene(): Scene | null {
    const main = bandOf(false)
    if (!main || !colors) return null
    const { start, end } = shown
    const slot = slotOf(view())
    // A candle is in view while its middle is; of a line's ends, all but the error of a float.
    const half = isInset() ? 0.5 : 0.01
    return {
      ...layout,
      value,
      colors,
      candles,
      main,
      lower: bandOf(true),
      first: Math.max(0, Math.ceil(start - half)),
      last: Math.floor(end + half),
      slot,
      toX: (index) => layout.left + (index - start + (isInset() ? 0.5 : 0)) * slot,
      widthOf,
      joined,
      mark: chosen,
    }
  }

  /** Of the frame that is being painted: made before its series, used again after them. */
  let frame: Scene | null = null
  const layer = (zOrder: 'bottom' | 'normal', paint: typeof paintOver) => ({
    zOrder: () => zOrder,
    renderer: () => ({
      draw(target: PaintTarget) {
        if (zOrder === 'bottom') frame = scene()
        const now = frame
        if (!now) return
        target.useMediaCoordinateSpace(({ context }) => {
          if (zOrder === 'normal') context.font = font
          paint(context, now)
        })
      },
    }),
  })
  const behind = [layer('bottom', paintBehind)]
  const over = [layer('normal', paintOver)]
  chart.panes()[0]!.attachPrimitive({ paneViews: () => behind })

  function rebuild(colors: ColorReader) {
    for (const { engine } of drawn) chart.removeSeries(engine)
    drawn = value.series.map((series) => ({
      series,
      engine: addSeries(chart, series, colors, scaleFor(isLower(series))),
    }))
    part = { start: 0, end: -1 }
    told = ''
    // What is attached to the last series paints after all of them.
    drawn.at(-1)?.engine.attachPrimitive({ paneViews: () => over })
  }

  /** As far as one gesture reaches: a pinch widens the view at most fivefold. */
  function partAround({ start, end }: ZoomWindow): ZoomWindow {
    const reach = 2 * (end - start + 1)
    return {
      start: Math.max(0, Math.floor(start - reach)),
      end: Math.min(value.count - 1, Math.ceil(end + reach)),
    }
  }

  const isWithin = (window: ZoomWindow, { start, end }: ZoomWindow) =>
    window.start >= start && Math.min(window.end, value.count - 1) <= end

  /** Whether anything has changed, which makes the engine paint. */
  function feed(next: ZoomWindow, series: readonly ChartSeries[] = value.series): boolean {
    let isNews = false
    drawn.forEach((held, place) => {
      const before = part.end < part.start ? null : { series: held.series, part }
      if (feedSeries(held.engine, series[place]!, next, before, candles)) isNews = true
      held.series = series[place]!
    })
    part = next
    return isNews
  }

  function arrange(isNew: boolean) {
    const before = layout
    layout = layoutOf(value, width, height, widthOf)
    if (!isNew && layout.height === before.height && layout.main.bottom === before.main.bottom) return
    for (const lower of [false, true]) {
      if (!drawn.some(({ series }) => isLower(series) === lower)) continue
      const { top, bottom } = lower ? layout.lower : layout.main
      const scaleMargins = { top: top / height, bottom: 1 - bottom / height }
      chart.priceScale(lower ? 'lower' : 'right').applyOptions({ scaleMargins })
    }
  }

  function show(window: ZoomWindow) {
    shown = window
    if (!isWithin(window, part)) feed(partAround(window))
    const slot = slotOf(view())
    // The engine counts from its right edge, less a pixel, to the end of the last point's place.
    const lastPoint = layout.right - (isInset() ? slot / 2 : 0)
    const to = window.end - part.start - 0.5 + (width - 1 - lastPoint) / slot
    const range = { from: to - width / slot + 1, to }
    const telling = [range.from, to, part.start, part.end].join()
    if (telling !== told) chart.timeScale().setVisibleLogicalRange(range)
    told = telling
  }

  /** Makes the engine paint what is ours. */
  const repaint = () => drawn[0]?.engine.applyOptions({})

  return {
    view,
    show,

    draw(next, window, nextColors, nextJoined) {
      const isNewLook = colors !== nextColors || lookOf(next.series) !== lookOf(value.series)
      const wasNewest = part.end === value.count - 1
      const isShifted = joined !== nextJoined
      value = next
      shown = window
      colors = nextColors
      joined = nextJoined
      candles = next.series.find((series) => series.kind === 'candles')?.bars ?? null
      if (isNewLook) rebuild(nextColors)
      const grown = {
        start: part.start,
        end: wasNewest ? next.count - 1 : Math.min(part.end, next.count - 1),
      }
      const isNews = feed(
        isNewLook || isShifted || !isWithin(window, grown) ? partAround(window) : grown,
        next.series,
      )
      arrange(isNewLook)
      show(window)
      // A level or a text may have changed alone.
      if (!isNews) repaint()
    },

    settle() {
      const wanted = partAround(shown)
      if (wanted.start === part.start && wanted.end === part.end) return
      feed(wanted)
      show(shown)
    },

    mark(next) {
      chosen = next
      repaint()
    },

    resize(nextWidth, nextHeight) {
      width = even(nextWidth)
      height = even(nextHeight)
      arrange(false)
      if (value.count) show(shown)
      chart.resize(width, height, true)
    },

    remove: () => chart.remove(),
  }
}

interface PaintTarget {
  useMediaCoordinateSpace: (run: (scope: { context: CanvasRenderingContext2D }) => void) => void
}
