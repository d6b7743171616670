import { ticksBetween } from './scale'
import type { ChartValue, ValueAxis } from './value'

export const TEXT_SIZE = 10
export const LINE_HEIGHT = 12
export const LABEL_GAP = 20

interface Edges {
  top: number
  bottom: number
}

/** Where things stand in a chart, in pixels from its upper left corner. */
export interface Layout {
  width: number
  height: number
  /** The plot's own edges; figures stand left of a line and under it, but inside the plot over candles. */
  left: number
  right: number
  main: Edges
  lower: Edges
  /** Room that one label under the points needs. */
  labelWidth: number
}

export const textOf = (axis: ValueAxis, value: number): string => axis.format?.(value) ?? String(value)

export function layoutOf(
  value: ChartValue,
  width: number,
  height: number,
  widthOf: (text: string) => number,
): Layout {
  const [label = '', ...more] = value.count ? value.label(value.count - 1).split('\n') : []
  const size = { width, height, labelWidth: widthOf(label) + LABEL_GAP }
  if (value.series.some((series) => series.kind === 'candles')) {
    const main = { top: 18, bottom: height * 0.66 }
    return { ...size, left: 0, right: width, main, lower: { top: height * 0.7, bottom: height * 0.94 } }
  }
  const main = { top: 12, bottom: height - 12 - (1 + more.length) * LINE_HEIGHT }
  return { ...size, left: figuresWidth(value, widthOf) + 10, right: width - 10, main, lower: main }
}

/** Counted over all points, not only those in view, so that the plot keeps its place while it is moved. */
function figuresWidth({ series, axis = {} }: ChartValue, widthOf: (text: string) => number): number {
  let low = axis.zero ? 0 : Infinity
  let high = axis.zero ? 0 : -Infinity
  for (const value of series.flatMap((one) => (one.kind === 'line' ? one.values : []))) {
    if (value === null) continue
    low = Math.min(low, value)
    high = Math.max(high, value)
  }
  const ticks = ticksBetween(axis.min ?? low, axis.max ?? high, 4, axis.step)
  return Math.ceil(Math.max(0, ...ticks.map((tick) => widthOf(textOf(axis, tick)))))
}
