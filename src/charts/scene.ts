import type { ColorReader } from './colors'
import type { Layout } from './layout'
import type { Candle, ChartValue, ValueAxis } from './value'

/** A part of the plot with a value axis of its own. */
export interface Band {
  top: number
  bottom: number
  axis: ValueAxis
  /** The values with a grid line and a label. */
  ticks: readonly number[]
  toY: (value: number) => number
}

/** The selected point, and the height of the finger. */
export interface Mark {
  index: number
  y?: number
}

/** One frame, for everything that we paint ourselves. */
export interface Scene extends Omit<Layout, 'lower'> {
  value: ChartValue
  colors: ColorReader
  candles: readonly Candle[] | null
  main: Band
  lower: Band | null
  /** The points in view. */
  first: number
  last: number
  /** Pixels from one point to the next. */
  slot: number
  toX: (index: number) => number
  widthOf: (text: string) => number
  /** Points added in front since the first value, so that labels stay with their points. */
  joined: number
  mark: Mark | null
}

export type Context = CanvasRenderingContext2D

export const DASHES = [3, 3]

export const bandsOf = ({ main, lower }: Scene) => (lower ? [main, lower] : [main])

/** On whole pixels, so that a thin line is thin. */
export function across(context: Context, { left, right }: Scene, y: number): void {
  stroke(context, left, Math.round(y) + 0.5, right, Math.round(y) + 0.5)
}

export function stroke(context: Context, x1: number, y1: number, x2: number, y2: number): void {
  context.beginPath()
  context.moveTo(x1, y1)
  context.lineTo(x2, y2)
  context.stroke()
}
