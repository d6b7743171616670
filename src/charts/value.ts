/** The visible part of the x axis: places of points, counted from 0, both included. */
export interface ZoomWindow {
  start: number
  end: number
}

/** A part of the x axis in percent; what is missing reaches to the edge. */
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
  /** In px, however few are in view; 10 when missing. */
  widest?: number
}

export interface LineSeries {
  kind: 'line'
  name: string
  /** One for each point; null leaves a gap. */
  values: readonly (number | null)[]
  color: ChartColor
  /** In pixels; 2 when missing. */
  width?: number
  smooth?: boolean
  /** How strongly the area between the line and zero is tinted, from 0 to 1; two numbers fade downwards. */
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

/** The value axis; without a fixed end it follows what is in view. */
export interface ValueAxis {
  min?: number
  max?: number
  /** Between two labels; a round number that fits when missing. */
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

/** All that a chart draws. A new value is compared with the last one and costs only what has changed. */
export interface ChartValue {
  /** Number of points on the x axis, oldest first. */
  count: number
  /** What the x axis says at a point; asked only for labels in view. */
  label: (index: number) => string
  /**
   * What tells a point from all others, such as a bar's time. With it, points that join in front leave the
   * same ones in view.
   */
  key?: (index: number) => number | string
  series: readonly ChartSeries[]
  axis?: ValueAxis
  lowerAxis?: ValueAxis
  levels?: readonly ChartLevel[]
  /** Marks the highest high and the lowest low in view with these words and the price. */
  extremes?: { high: string; low: string }
  /** Empty places right of the newest point. */
  blanks?: number
  /** What shows until the user moves the chart himself; everything when missing. */
  window?: ZoomWindow | ZoomShare
  /** The fewest points that a pinch leaves in view; 2 when missing. */
  minSpan?: number
  /** A new revision takes a chart that the user has moved back to `window`. */
  revision?: string | number
  /** Rows of the panel for the selected point; without them, or with none, there is no panel. */
  tip?: (index: number) => readonly TipRow[]
}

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
