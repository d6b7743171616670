import { scaleAround, ticksBetween } from './scale'
import type { ChartValue, ValueAxis } from './value'

export const TEXT_SIZE = 10
export const LINE_HEIGHT = 12
export const LABEL_GAP = 20

interface Edges {
  top: number
  bottom: number
}

/** The areas of a chart, in px from its upper left corner. */
export interface Layout {
  width: number
  height: number
  /** Edges of the plot. The labels of a line are outside of it, those of candles inside. */
  left: number
  right: number
  main: Edges
  lower: Edges
  /** Width of a label of the x axis, with its gap. */
  labelWidth: number
}

export const textOf = (axis: ValueAxis, value: number): string => axis.format?.(value) ?? String(value)

/** Remembers widths: measuring a text is slower than painting it. */
export function createRuler(measure: (text: string) => number): (text: string) => number {
  const known = new Map<string, number>()
  return (text) => {
    const width = known.get(text) ?? measure(text)
    if (known.size > 500) known.clear()
    known.set(text, width)
    return width
  }
}

export function layoutOf(
  value: ChartValue,
  width: number,
  height: number,
  widthOf: (text: string) => number,
): Layout {
  const [label = '', ...more] = value.count ? value.label(value.count - 1).split('\n') : []
  const size = { width, height, labelWidth: widthOf(label) + LABEL_GAP }
  if (value.series.some((series) => series.kind === 'candles')) {
    const main = { top: 18, bottom: Math.min(18 + height * 0.64, height * 0.69) }
    return { ...size, left: 0, right: width, main, lower: { top: height * 0.7, bottom: height * 0.94 } }
  }
  const main = { top: 12, bottom: height - 12 - (1 + more.length) * LINE_HEIGHT }
  return { ...size, left: figuresWidth(value, widthOf) + 10, right: width - 10, main, lower: main }
}

/**
 * The widest label that can come up at any place and zoom, so that the plot keeps its width during gestures.
 */
function figuresWidth({ series, axis = {} }: ChartValue, widthOf: (text: string) => number): number {
  const ticks = series.flatMap((one) => {
    const values = one.kind === 'line' ? one.values.filter((value) => value !== null) : []
    if (!values.length) return []
    return ticksBetween(...scaleAround(Math.min(...values), Math.max(...values), one, axis), 20, axis.step)
  })
  return Math.ceil(Math.max(0, ...ticks.map((tick) => widthOf(textOf(axis, tick)))))
}
