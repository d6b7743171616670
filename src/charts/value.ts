/** The visible part of the x axis: indices of the first and last point. */
export interface ZoomWindow {
  start: number
  end: number
}

/** A part of the x axis in percent; from the first or to the last point by default. */
export interface ZoomShare {
  from?: number
  to?: number
}

/** Any CSS colour; a variable such as `var(--up)` follows the theme, the accent and the venue. */
export type ChartColor = string

export interface Candle {
  readonly open: number
  readonly high: number
  readonly low: number
  readonly close: number
}

export interface CandleSeries {
  kind: 'candles'
  bars: readonly Candle[]
  /** Maximum width in px; 10 by default. */
  widest?: number
}

export interface LineSeries {
  kind: 'line'
  name: string
  /** One per point; null is a gap. */
  values: readonly (number | null)[]
  color: ChartColor
  /** In px; 2 by default. */
  width?: number
  smooth?: boolean
  /** Opacity of the area between the line and zero, from 0 to 1; two numbers make a gradient. */
  area?: number | readonly [number, number]
  /** Drawn in the lower chart, with the columns. */
  lower?: boolean
}

/** The lower chart's columns: green and red by their candle (volume) or by their own sign (a histogram). */
export interface ColumnSeries {
  kind: 'columns'
  name: string
  values: readonly (number | null)[]
  tone: 'candle' | 'sign'
}

export type ChartSeries = CandleSeries | LineSeries | ColumnSeries

/** The value axis. It fits what is in view, unless an end is fixed. */
export interface ValueAxis {
  min?: number
  max?: number
  /** Between two labels; a fitting round number by default. */
  step?: number
  /** Zero is always in view. */
  zero?: boolean
  format?: (value: number) => string
}

/** A line across the chart, such as the latest price or zero. */
export interface ChartLevel {
  at: number
  color: ChartColor
  dashed?: boolean
  text?: string
}

export interface TipRow {
  label: string
  value: string
  toneClass?: '' | 'is-up' | 'is-down'
}

/** All that a chart draws. Of a new value, only what has changed is drawn again. */
export interface ChartValue {
  /** Number of points on the x axis, oldest first. */
  count: number
  /** The label of a point; called only for labels in view. */
  label: (index: number) => string
  /**
   * Identifies a point, such as a bar's time. With it, the same points stay in view when older ones are added.
   */
  key?: (index: number) => number | string
  series: readonly ChartSeries[]
  axis?: ValueAxis
  lowerAxis?: ValueAxis
  levels?: readonly ChartLevel[]
  /** Marks the highest high and the lowest low in view with these words and the price. */
  extremes?: { high: string; low: string }
  /** Room right of the newest point, in points. */
  blanks?: number
  /** What is in view until the user moves the chart; everything by default. */
  window?: ZoomWindow | ZoomShare
  /** The fewest points that a pinch can zoom in to; 2 by default. */
  minSpan?: number
  /** A new revision resets the chart to `window`. */
  revision?: string | number
  /** Rows of the panel for the selected point; no panel without rows. */
  tip?: (index: number) => readonly TipRow[]
}

export const EMPTY_VALUE: ChartValue = { count: 0, label: String, series: [] }

export const candlesOf = ({ series }: ChartValue): readonly Candle[] | null =>
  series.find((one) => one.kind === 'candles')?.bars ?? null

/** A step of a pan or a pinch: what is in view now, and the width of the chart in pixels. */
export interface ZoomStep extends ZoomWindow {
  width: number
}

/** A tap, resolved to a point; `currentIndex` is -1 exactly when `isBlankTap`. */
export interface PointSelect {
  currentIndex: number
  isBlankTap: boolean
  /** Where the point stands and the finger was, relative to the chart. */
  event: { x: number; y: number }
}
