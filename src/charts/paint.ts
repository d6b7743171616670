import type { ColorReader } from './colors'
import { LABEL_GAP, LINE_HEIGHT, TEXT_SIZE, textOf, type Layout } from './layout'
import { labelStep } from './scale'
import type { Candle, ChartValue, LineSeries, ValueAxis } from './value'

/** A part of the plot with a value axis of its own. */
export interface Band {
  top: number
  bottom: number
  axis: ValueAxis
  /** The values that have a line and a figure. */
  ticks: readonly number[]
  toY: (value: number) => number
}

/** A chosen point, and the height of the finger that chose it. */
export interface Mark {
  index: number
  y?: number
}

/** One frame, for all that the engine doesn't draw itself. */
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
  /** Points that have joined in front since the chart began: labels stay with their points. */
  joined: number
  mark: Mark | null
}

type Context = CanvasRenderingContext2D

const DASHES = [3, 3]

/** Under the series: the quiet grid. */
export function paintBehind(context: Context, scene: Scene): void {
  context.strokeStyle = scene.colors('var(--line)')
  for (const band of bandsOf(scene)) {
    for (const value of band.ticks) across(context, scene, band.toY(value))
  }
}

/** Over the series: figures, marks, levels and the chosen point. */
export function paintOver(context: Context, scene: Scene): void {
  if (!scene.candles) {
    rubOutside(context, scene)
    paintLonePoints(context, scene)
  }
  paintValueLabels(context, scene)
  paintPointLabels(context, scene)
  if (scene.value.extremes && scene.candles) paintExtremes(context, scene, scene.candles)
  paintLevels(context, scene)
  if (scene.mark) paintMark(context, scene, scene.mark)
}

/** Takes away what the engine has drawn of points outside the plot, under the figures. */
function rubOutside(context: Context, { left, right, width, height, main, lower }: Scene): void {
  const bottom = (lower ?? main).bottom
  context.clearRect(0, bottom + 1, width, height - bottom)
  context.clearRect(0, 0, left, height)
  context.clearRect(right, 0, width - right, height)
}

const bandsOf = ({ main, lower }: Scene) => (lower ? [main, lower] : [main])

/** On whole pixels, so that a thin line is thin. */
function across(context: Context, { left, right }: Scene, y: number): void {
  stroke(context, left, Math.round(y) + 0.5, right, Math.round(y) + 0.5)
}

function stroke(context: Context, x1: number, y1: number, x2: number, y2: number): void {
  context.beginPath()
  context.moveTo(x1, y1)
  context.lineTo(x2, y2)
  context.stroke()
}

function paintValueLabels(context: Context, scene: Scene): void {
  context.fillStyle = scene.colors('var(--text-3)')
  context.textAlign = 'right'
  const outside = scene.left > 0
  context.textBaseline = outside ? 'middle' : 'bottom'
  const levels = (scene.value.levels ?? []).map(({ at }) => scene.main.toY(at))
  for (const band of bandsOf(scene)) {
    for (const value of band.ticks) {
      const y = band.toY(value)
      // A level that crosses the figure would make both unreadable.
      if (!outside && levels.some((level) => y - level > -2 && y - level < TEXT_SIZE + 2)) continue
      if (outside) context.fillText(textOf(band.axis, value), scene.left - 8, y, scene.left - 8)
      else if (y < band.bottom - TEXT_SIZE) context.fillText(textOf(band.axis, value), scene.right - 4, y - 1)
    }
  }
}

function paintPointLabels(context: Context, scene: Scene): void {
  const { value, first, last, left, right, toX, labelWidth } = scene
  const newest = Math.min(last, value.count - 1)
  if (newest < first) return
  const places = scene.candles ? stepsBetween(scene, newest) : partsBetween(scene, newest)

  context.fillStyle = scene.colors('var(--text-3)')
  context.textBaseline = 'alphabetic'
  context.textAlign = 'center'
  // Under a line all of them are whole; under candles they slide in and out with their bars.
  const inset = scene.candles ? -Infinity : (labelWidth - LABEL_GAP) / 2
  for (const index of places) {
    const x = Math.max(left + inset, Math.min(right - inset, toX(index)))
    const y = (scene.lower ?? scene.main).bottom + 16
    value
      .label(index)
      .split('\n')
      .forEach((text, row) => context.fillText(text, x, y + row * LINE_HEIGHT))
  }
}

/** Under candles a label belongs to its bar and moves with it. */
function stepsBetween({ first, slot, joined, labelWidth }: Scene, newest: number): number[] {
  const step = labelStep(labelWidth, slot)
  const places = []
  for (let i = Math.ceil((first - joined) / step) * step + joined; i <= newest; i += step) places.push(i)
  return places
}

/** Under a line the labels stand still, in even parts from end to end, and say what lies above them. */
function partsBetween({ first, left, right, labelWidth }: Scene, newest: number): number[] {
  const points = newest - first
  const parts = Math.max(1, Math.min(4, points, Math.floor((right - left) / labelWidth)))
  const places = Array.from({ length: parts + 1 }, (_, i) => first + Math.round((points * i) / parts))
  return [...new Set(places)]
}

/** The highest high and the lowest low in view, each with a short line to its figure. */
function paintExtremes(context: Context, scene: Scene, candles: readonly Candle[]): void {
  const { first, last, main, value, toX, left, right } = scene
  let high = first
  let low = first
  for (let i = first; i <= Math.min(last, candles.length - 1); i++) {
    if (candles[i]!.high > candles[high]!.high) high = i
    if (candles[i]!.low < candles[low]!.low) low = i
  }
  if (!candles[high] || !candles[low]) return
  context.fillStyle = context.strokeStyle = scene.colors('var(--text-2)')
  context.textBaseline = 'middle'
  for (const [index, price, name] of [
    [high, candles[high].high, value.extremes!.high],
    [low, candles[low].low, value.extremes!.low],
  ] as const) {
    const x = toX(index)
    const y = main.toY(price)
    const toRight = x < (left + right) / 2
    const end = x + (toRight ? 18 : -18)
    stroke(context, x, Math.round(y) + 0.5, end, Math.round(y) + 0.5)
    context.textAlign = toRight ? 'left' : 'right'
    context.fillText(`${name} ${textOf(main.axis, price)}`, end + (toRight ? 3 : -3), y)
  }
}

/** Their names stand at the left: at the right they would lie on the newest point. */
function paintLevels(context: Context, scene: Scene): void {
  const { main, left } = scene
  for (const { at, color, dashed, text } of scene.value.levels ?? []) {
    const y = Math.max(main.top, Math.min(main.bottom, main.toY(at)))
    context.strokeStyle = scene.colors(color)
    context.setLineDash(dashed ? DASHES : [])
    across(context, scene, y)
    context.setLineDash([])
    if (!text) continue
    const width = context.measureText(text).width + 10
    context.fillStyle = scene.colors('var(--surface)')
    context.beginPath()
    context.roundRect(left + 2, y - 8, width, 16, 4)
    context.fill()
    context.stroke()
    context.fillStyle = scene.colors(color)
    context.textAlign = 'center'
    context.textBaseline = 'middle'
    context.fillText(text, left + 2 + width / 2, y + 0.5)
  }
}

function paintMark(context: Context, scene: Scene, { index, y }: Mark): void {
  const { value, main, lower, toX, left, right, colors } = scene
  const x = toX(index)
  if (x < left - 1 || x > right + 1) return
  context.strokeStyle = colors('var(--text-3)')
  context.setLineDash(DASHES)
  stroke(context, x, main.top, x, (lower ?? main).bottom)
  if (y !== undefined && scene.candles) across(context, scene, y)
  context.setLineDash([])
  if (scene.candles) return
  for (const series of value.series) {
    if (series.kind === 'line') paintDot(context, scene, series, index, 4.5)
  }
}

/** Points without a neighbour, which no line can show. */
function paintLonePoints(context: Context, scene: Scene): void {
  for (const series of scene.value.series) {
    if (series.kind !== 'line') continue
    const isMissing = (index: number) => (series.values[index] ?? null) === null
    for (let i = scene.first; i <= scene.last; i++) {
      if (isMissing(i - 1) && isMissing(i + 1)) paintDot(context, scene, series, i, 3)
    }
  }
}

function paintDot(context: Context, scene: Scene, series: LineSeries, index: number, radius: number): void {
  const value = series.values[index] ?? null
  if (value === null) return
  context.fillStyle = scene.colors(series.color)
  context.strokeStyle = scene.colors('var(--surface)')
  context.lineWidth = 2
  context.beginPath()
  context.arc(scene.toX(index), scene.main.toY(value), radius, 0, 2 * Math.PI)
  context.fill()
  context.stroke()
  context.lineWidth = 1
}
