import { createOptionsChart, type AutoscaleInfoProvider } from 'lightweight-charts'
import type { ColorReader } from './colors'
import { layoutOf, TEXT_SIZE } from './layout'
import { paintBehind, paintOver, rubOutside, type Band, type Mark, type Scene } from './paint'
import { addSeries, feedSeries, isLower, type EngineSeries } from './series'
import type { Candle, ChartSeries, ChartValue, ZoomWindow } from './value'
import { slotOf, type View } from './window'

/** The drawing engine and all that knows it: fetched when the first chart is about to show. */
export interface Plot {
  /** `joined` counts the points that have joined in front since the first value. */
  draw(value: ChartValue, colors: ColorReader, joined: number): void
  /** Shows a part of the axis; its ends may lie between two points. */
  show(window: ZoomWindow): void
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

/** Room above and below the values in view, in parts of their span. */
const ROOM = { candles: 0.22, line: 0.08, columns: 0.35 }

const OPTIONS = {
  layout: { background: { color: 'transparent' }, attributionLogo: false },
  grid: { vertLines: { visible: false }, horzLines: { visible: false } },
  crosshair: { mode: 2 },
  rightPriceScale: { visible: false },
  timeScale: {
    visible: false,
    minBarSpacing: 0.001,
    shiftVisibleRangeOnNewBar: false,
    enableConflation: true,
  },
  handleScroll: false,
  handleScale: false,
}

export function createPlot(host: HTMLElement, width: number, height: number): Plot {
  const chart = createOptionsChart(host, { ...OPTIONS, width, height })
  const font = `${TEXT_SIZE}px ${getComputedStyle(host).fontFamily}`
  const ruler = host.querySelector('canvas')!.getContext('2d')!

  let drawn: { series: ChartSeries; engine: EngineSeries }[] = []
  let value: ChartValue = { count: 0, label: String, series: [] }
  let colors: ColorReader | undefined
  let layout = layoutOf(value, width, height, () => 0)
  let candles: readonly Candle[] | null = null
  let joined = 0
  let shown: ZoomWindow = { start: 0, end: 0 }
  let chosen: Mark | null = null

  const view = (): HeldView => ({
    ...shown,
    width: layout.right - layout.left,
    inset: candles !== null,
    left: layout.left,
    bottom: (candles ? layout.lower : layout.main).bottom,
  })

  const axisOf = (lower: boolean) => (lower ? value.lowerAxis : value.axis) ?? {}

  /** The scale of what is in view, with room around it and the axis's own wishes. */
  const scaleFor =
    (series: ChartSeries): AutoscaleInfoProvider =>
    (read) => {
      const range = read()?.priceRange
      if (!range) return null
      const axis = axisOf(isLower(series))
      const withZero = axis.zero || (series.kind === 'columns' && series.tone === 'candle')
      const low = withZero ? Math.min(range.minValue, 0) : range.minValue
      const high = withZero ? Math.max(range.maxValue, 0) : range.maxValue
      const room = (high - low || Math.abs(high) * 0.006 || 1) * ROOM[series.kind]
      return {
        priceRange: {
          minValue: axis.min ?? (withZero && low === 0 ? 0 : low - room),
          maxValue: axis.max ?? (withZero && high === 0 ? 0 : high + room),
        },
      }
    }

  function bandOf(lower: boolean): Band | null {
    const engine = drawn.find(({ series }) => isLower(series) === lower)?.engine
    if (!engine) return null
    return {
      ...(lower ? layout.lower : layout.main),
      axis: axisOf(lower),
      toY: (at) => engine.priceToCoordinate(at) ?? 0,
      toValue: (y) => engine.coordinateToPrice(y) ?? 0,
    }
  }

  function scene(): Scene | null {
    const main = bandOf(false)
    if (!main || !colors) return null
    const { start, end } = shown
    const slot = slotOf(view())
    return {
      ...layout,
      value,
      colors,
      candles,
      main,
      lower: bandOf(true),
      // Ends that lie between two points, but for the error of a float.
      first: Math.max(0, Math.ceil(start - 0.01)),
      last: Math.floor(end + 0.01),
      slot,
      toX: (index) => layout.left + (index - start + (candles ? 0.5 : 0)) * slot,
      joined,
      mark: chosen,
    }
  }

  const layer = (zOrder: 'bottom' | 'normal' | 'top', paint: typeof paintOver) => ({
    zOrder: () => zOrder,
    renderer: () => ({
      draw(target: PaintTarget) {
        const now = scene()
        if (!now) return
        target.useMediaCoordinateSpace(({ context }) => {
          context.font = font
          paint(context, now)
        })
      },
    }),
  })
  const around = [layer('bottom', paintBehind), layer('top', paintOver)]
  const outside = [layer('normal', rubOutside)]
  let repaint: (() => void) | undefined
  chart.panes()[0]!.attachPrimitive({
    attached: ({ requestUpdate }) => (repaint = requestUpdate),
    paneViews: () => around,
  })

  function rebuild(colors: ColorReader) {
    for (const { engine } of drawn) chart.removeSeries(engine)
    drawn = value.series.map((series) => ({
      series,
      engine: addSeries(chart, series, colors, scaleFor(series)),
    }))
    // What is attached to the last series paints after all of them.
    if (!candles) drawn.at(-1)?.engine.attachPrimitive({ paneViews: () => outside })
  }

  function arrange() {
    ruler.font = font
    layout = layoutOf(value, width, height, (text) => ruler.measureText(text).width)
    for (const lower of [false, true]) {
      if (!drawn.some(({ series }) => isLower(series) === lower)) continue
      const { top, bottom } = lower ? layout.lower : layout.main
      const scaleMargins = { top: top / height, bottom: 1 - bottom / height }
      chart.priceScale(lower ? 'lower' : 'right').applyOptions({ scaleMargins })
    }
  }

  return {
    view,

    draw(next, nextColors, nextJoined) {
      const isNewLook = colors !== nextColors || lookOf(next) !== lookOf(value)
      value = next
      colors = nextColors
      joined = nextJoined
      candles = next.series.find((series) => series.kind === 'candles')?.bars ?? null
      if (isNewLook) rebuild(nextColors)
      next.series.forEach((series, place) => {
        const held = drawn[place]!
        feedSeries(held.engine, series, isNewLook ? null : held.series, candles, nextColors)
        held.series = series
      })
      arrange()
      repaint?.()
    },

    show(window) {
      shown = window
      const slot = slotOf(view())
      // The engine counts from its right edge, less a pixel, to the end of the last point's place.
      const lastPoint = layout.right - (candles ? slot / 2 : 0)
      const to = window.end - 0.5 + (width - 1 - lastPoint) / slot
      chart.timeScale().setVisibleLogicalRange({ from: to - width / slot + 1, to })
    },

    mark(next) {
      chosen = next
      repaint?.()
    },

    resize(nextWidth, nextHeight) {
      width = nextWidth
      height = nextHeight
      arrange()
      if (value.count) this.show(shown)
      chart.resize(width, height, true)
    },

    remove: () => chart.remove(),
  }
}

interface PaintTarget {
  useMediaCoordinateSpace: (run: (scope: { context: CanvasRenderingContext2D }) => void) => void
}

/** What the series look like, apart from their data. */
const lookOf = ({ series }: ChartValue) =>
  JSON.stringify(series, (key, entry) => (['values', 'bars', 'name'].includes(key) ? undefined : entry))
