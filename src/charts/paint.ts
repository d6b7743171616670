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
  widthOf: (text: string) => number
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
  if (scene.mark) paintMark(context, scene, scene.mark)
  const taken = paintLevels(context, scene)
  if (scene.value.extremes && scene.candles) paintExtremes(context, scene, scene.candles, taken)
  paintValueLabels(context, scene, taken)
  paintPointLabels(context, scene)
}

/** Where something stands that no text may lie on. */
interface Box {
  left: number
  right: number
  top: number
  bottom: number
}

const touch = (a: Box, b: Box) => a.left < b.right && a.right > b.left && a.top < b.bottom && a.bottom > b.top

/** The box of a line of text whose middle is at `y`. */
const lineAt = (left: number, right: number, y: number): Box => ({
  left,
  right,
  top: y - LINE_HEIGHT / 2,
  bottom: y + LINE_HEIGHT / 2,
})

/** Text over candles: what lies under it makes room around the letters. */
function write(context: Context, text: string, x: number, y: number): void {
  context.globalCompositeOperation = 'destination-out'
  context.lineWidth = 4
  context.lineJoin = 'round'
  context.strokeText(text, x, y)
  context.lineWidth = 1
  context.globalCompositeOperation = 'source-over'
  context.fillText(text, x, y)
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

function paintValueLabels(context: Context, scene: Scene, taken: readonly Box[]): void {
  const { left, right, candles } = scene
  context.fillStyle = scene.colors('var(--text-3)')
  context.textAlign = 'right'
  context.textBaseline = 'middle'
  for (const band of bandsOf(scene)) {
    let before = ''
    for (const value of band.ticks) {
      const text = textOf(band.axis, value)
      // Closer together than their decimals can tell.
      if (text === before) continue
      before = text
      const y = band.toY(value)
      if (!candles) {
        context.fillText(text, left - 8, y, left - 8)
        continue
      }
      // Columns show by themselves where zero is.
      if (band === scene.lower && value === 0) continue
      // Inside the plot they stand on their lines, where there is room for them.
      const middle = y - LINE_HEIGHT / 2 - 1
      const box = lineAt(right - 4 - scene.widthOf(text), right, middle)
      const isFree = y < band.bottom - TEXT_SIZE && !taken.some((other) => touch(box, other))
      if (isFree && (band !== scene.main || !liesOnCandles(box, scene, candles)))
        write(context, text, right - 4, middle)
    }
  }
}

/** The newest candles, which are often at the right edge, matter more than a figure. */
function liesOnCandles({ left, top, bottom }: Box, scene: Scene, candles: readonly Candle[]): boolean {
  const { main, toX, slot } = scene
  for (let i = Math.min(scene.last, candles.length - 1); i >= 0 && toX(i) + slot / 2 > left; i--) {
    if (main.toY(candles[i]!.high) < bottom && main.toY(candles[i]!.low) > top) return true
  }
  return false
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
function paintExtremes(context: Context, scene: Scene, candles: readonly Candle[], taken: Box[]): void {
  const { first, last, main, value, toX, left, right } = scene
  let high = first
  let low = first
  for (let i = first; i <= Math.min(last, candles.length - 1); i++) {
    if (candles[i]!.high > candles[high]!.high) high = i
    if (candles[i]!.low < candles[low]!.low) low = i
  }
  // Where the price has stood still, they would say the same.
  if (!candles[high] || candles[high].high === candles[low]!.low) return
  context.fillStyle = context.strokeStyle = scene.colors('var(--text-2)')
  context.textBaseline = 'middle'
  for (const [index, price, name, away] of [
    [high, candles[high].high, value.extremes!.high, -1],
    [low, candles[low]!.low, value.extremes!.low, 1],
  ] as const) {
    const text = `${name} ${textOf(main.axis, price)}`
    const x = toX(index)
    const y = main.toY(price)
    const side = x < (left + right) / 2 ? 1 : -1
    const start = x + side * 21
    const end = start + side * scene.widthOf(text)
    let box = lineAt(Math.min(start, end), Math.max(start, end), y)
    for (const other of taken) {
      if (!touch(box, other)) continue
      // To the side where the price lies; at the very same price the high goes up.
      const way = Math.sign(y - (other.top + other.bottom) / 2) || away
      const edge = way < 0 ? other.top : other.bottom
      box = lineAt(box.left, box.right, edge + (way * LINE_HEIGHT) / 2)
    }
    taken.push(box)
    const middle = (box.top + box.bottom) / 2
    context.globalCompositeOperation = 'destination-over'
    stroke(context, x, Math.round(y) + 0.5, start - side * 3, Math.round(middle) + 0.5)
    context.textAlign = side > 0 ? 'left' : 'right'
    write(context, text, start, middle)
  }
}

/** Returns where the lines and their names stand. The names keep away from the newest point. */
function paintLevels(context: Context, scene: Scene): Box[] {
  const { main, left, right, value, toX } = scene
  const taken: Box[] = []
  for (const { at, color, dashed, text } of value.levels ?? []) {
    const y = Math.max(main.top, Math.min(main.bottom, main.toY(at)))
    context.strokeStyle = scene.colors(color)
    context.setLineDash(dashed ? DASHES : [])
    across(context, scene, y)
    context.setLineDash([])
    taken.push({ left, right, top: y - 1, bottom: y + 1 })
    if (!text) continue
    const width = scene.widthOf(text) + 10
    const start = toX(value.count - 1) < (left + right) / 2 ? right - 2 - width : left + 2
    taken.push({ left: start, right: start + width, top: y - 9, bottom: y + 9 })
    context.fillStyle = scene.colors('var(--surface)')
    context.beginPath()
    context.roundRect(start, y - 8, width, 16, 4)
    context.fill()
    context.stroke()
    context.fillStyle = scene.colors(color)
    context.textAlign = 'center'
    context.textBaseline = 'middle'
    context.fillText(text, start + width / 2, y + 0.5)
  }
  return taken
}

function paintMark(context: Context, scene: Scene, { index, y }: Mark): void {
  const { value, toX, left, right, colors } = scene
  const x = toX(index)
  if (x < left - 1 || x > right + 1) return
  context.strokeStyle = colors('var(--text-3)')
  context.setLineDash(DASHES)
  for (const { top, bottom } of bandsOf(scene)) stroke(context, x, top, x, bottom)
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
