import { createOptionsChart } from 'lightweight-charts'
import type { ColorReader } from './colors'
import { createFeeder } from './feeder'
import { createRuler, TEXT_SIZE } from './layout'
import { paintBehind, paintOver } from './paint'
import type { Mark, Scene } from './scene'
import { addSeries, isLower, lookOf } from './series'
import { createStage, type HeldView } from './stage'
import { EMPTY_VALUE, type ChartValue, type ZoomWindow } from './value'

/** A chart drawn by the engine. This module is loaded with the first chart. */
export interface Plot {
  /**
   * Draws a value with this window in view, whose ends may lie between two points. `joined` counts the points
   * added in front since the first value.
   */
  draw(value: ChartValue, window: ZoomWindow, colors: ColorReader, joined: number): void
  show(window: ZoomWindow): void
  /** To be called after a gesture: prepares the next one. */
  settle(): void
  mark(mark: Mark | null): void
  resize(width: number, height: number): void
  view(): HeldView
  remove(): void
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

/** The engine needs even sizes. */
const even = (length: number) => Math.floor(length / 2) * 2

export function createPlot(host: HTMLElement, width: number, height: number): Plot {
  const chart = createOptionsChart(host, { ...OPTIONS, width: even(width), height: even(height) })
  const [canvas, crosshair] = host.querySelectorAll('canvas')
  // This layer stays empty, but would still cost time in every frame.
  crosshair!.style.display = 'none'
  const font = `${TEXT_SIZE}px ${getComputedStyle(host).fontFamily}`
  const pen = canvas!.getContext('2d')!
  const widthOf = createRuler((text) => {
    pen.font = font
    return pen.measureText(text).width
  })

  const feeder = createFeeder(chart)
  const stage = createStage(chart, widthOf)
  stage.resize(even(width), even(height))

  let value = EMPTY_VALUE
  let colors: ColorReader | undefined
  let joined = 0
  let mark: Mark | null = null
  /** The range that the engine has. Setting it again would paint a second frame. */
  let told = ''

  /** The frame that is being painted, shared by the layers below and above the series. */
  let frame: Scene | null = null
  const layer = (zOrder: 'bottom' | 'normal', paint: typeof paintOver) => ({
    zOrder: () => zOrder,
    renderer: () => ({
      draw(target: PaintTarget) {
        if (zOrder === 'bottom') frame = colors ? stage.scene({ colors, joined, mark }) : null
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
    feeder.replace(value.series, (series) =>
      addSeries(chart, series, colors, stage.scaleFor(isLower(series))),
    )
    told = ''
    // Attached to the last series, it is painted above all of them.
    feeder.top()?.attachPrimitive({ paneViews: () => over })
  }

  function show(window: ZoomWindow) {
    stage.look(window)
    feeder.reach(window)
    const { start, end } = feeder.part
    const range = stage.rangeFrom(start)
    const telling = [range.from, range.to, start, end].join()
    if (telling !== told) chart.timeScale().setVisibleLogicalRange(range)
    told = telling
  }

  return {
    view: stage.view,
    show,

    draw(next, window, nextColors, nextJoined) {
      const isNewLook = colors !== nextColors || lookOf(next.series) !== lookOf(value.series)
      const isShifted = joined !== nextJoined
      value = next
      colors = nextColors
      joined = nextJoined
      stage.take(next)
      stage.look(window)
      if (isNewLook) rebuild(nextColors)
      const isNews = feeder.take(next, window, isShifted)
      stage.arrange(isNewLook)
      show(window)
      // Levels and texts may have changed without new points.
      if (!isNews) feeder.repaint()
    },

    settle() {
      if (feeder.settle(stage.shown)) show(stage.shown)
    },

    mark(next) {
      mark = next
      feeder.repaint()
    },

    resize(nextWidth, nextHeight) {
      stage.resize(even(nextWidth), even(nextHeight))
      stage.arrange(false)
      if (value.count) show(stage.shown)
      chart.resize(even(nextWidth), even(nextHeight), true)
    },

    remove: () => chart.remove(),
  }
}

interface PaintTarget {
  useMediaCoordinateSpace: (run: (scope: { context: CanvasRenderingContext2D }) => void) => void
}
