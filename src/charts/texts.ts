import { LABEL_GAP, LINE_HEIGHT, TEXT_SIZE, textOf } from './layout'
import { labelStep } from './scale'
import { across, bandsOf, DASHES, stroke, type Context, type Scene } from './scene'
import type { Candle } from './value'

/** Paints levels, the highest and lowest price, and the labels of both axes, none on top of another. */
export function paintTexts(context: Context, scene: Scene): void {
  const { candles, value } = scene
  const taken = paintLevels(context, scene)
  if (candles) {
    if (value.extremes) paintExtremes(context, scene, candles, value.extremes, taken)
    paintFiguresInside(context, scene, candles, taken)
  } else {
    paintFiguresBeside(context, scene)
  }
  paintPointLabels(context, scene)
}

/** A place that is taken: no other text may cover it. */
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

const middleOf = ({ top, bottom }: Box) => (top + bottom) / 2

/** Writes over candles, with a clear outline around the letters. */
function write(context: Context, text: string, x: number, y: number): void {
  context.globalCompositeOperation = 'destination-out'
  context.lineWidth = 4
  context.lineJoin = 'round'
  context.strokeText(text, x, y)
  context.lineWidth = 1
  context.globalCompositeOperation = 'source-over'
  context.fillText(text, x, y)
}

/** Returns the places taken. The names stand on the side away from the newest point. */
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

/** The highest high and the lowest low in view, each with a short line to its figure. */
function paintExtremes(
  context: Context,
  scene: Scene,
  candles: readonly Candle[],
  names: { high: string; low: string },
  taken: Box[],
): void {
  const { first, last, main, toX, left, right } = scene
  let high = first
  let low = first
  for (let i = first; i <= Math.min(last, candles.length - 1); i++) {
    if (candles[i]!.high > candles[high]!.high) high = i
    if (candles[i]!.low < candles[low]!.low) low = i
  }
  // Both labels would be the same.
  const [highest, lowest] = [candles[high]?.high, candles[low]?.low]
  if (highest === undefined || lowest === undefined || highest === lowest) return
  context.fillStyle = context.strokeStyle = scene.colors('var(--text-2)')
  context.textBaseline = 'middle'
  for (const [index, price, name, away] of [
    [high, highest, names.high, -1],
    [low, lowest, names.low, 1],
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
      // Moves it up or down, away from the other text.
      const way = Math.sign(y - middleOf(other)) || away
      const edge = way < 0 ? other.top : other.bottom
      box = lineAt(box.left, box.right, edge + (way * LINE_HEIGHT) / 2)
    }
    taken.push(box)
    const middle = middleOf(box)
    context.globalCompositeOperation = 'destination-over'
    stroke(context, x, Math.round(y) + 0.5, start - side * 3, Math.round(middle) + 0.5)
    context.textAlign = side > 0 ? 'left' : 'right'
    write(context, text, start, middle)
  }
}

/** Left of a line, at the height of the values. */
function paintFiguresBeside(context: Context, { main, left, colors }: Scene): void {
  context.fillStyle = colors('var(--text-3)')
  context.textAlign = 'right'
  context.textBaseline = 'middle'
  for (const value of main.ticks) {
    context.fillText(textOf(main.axis, value), left - 8, main.toY(value), left - 8)
  }
}

/** At the right edge, above the grid lines, where there is room. */
function paintFiguresInside(
  context: Context,
  scene: Scene,
  candles: readonly Candle[],
  taken: readonly Box[],
): void {
  const { right, lower } = scene
  context.fillStyle = scene.colors('var(--text-3)')
  context.textAlign = 'right'
  context.textBaseline = 'middle'
  for (const band of bandsOf(scene)) {
    let before = ''
    for (const value of band.ticks) {
      const text = textOf(band.axis, value)
      // Zero needs no label under columns, and close lines may have the same text.
      if ((band === lower && value === 0) || text === before) continue
      before = text
      const y = band.toY(value)
      const box = lineAt(right - 4 - scene.widthOf(text), right, y - LINE_HEIGHT / 2 - 1)
      const isFree = y < band.bottom - TEXT_SIZE && !taken.some((other) => touch(box, other))
      if (isFree && (band === lower || !liesOnCandles(box, scene, candles)))
        write(context, text, right - 4, middleOf(box))
    }
  }
}

/** Labels must not cover the newest candles. */
function liesOnCandles({ left, top, bottom }: Box, scene: Scene, candles: readonly Candle[]): boolean {
  const { main, toX, slot } = scene
  for (let i = Math.min(scene.last, candles.length - 1); i >= 0 && toX(i) + slot / 2 > left; i--) {
    if (main.toY(candles[i]!.high) < bottom && main.toY(candles[i]!.low) > top) return true
  }
  return false
}

function paintPointLabels(context: Context, scene: Scene): void {
  const { value, first, last, left, right, toX, widthOf, labelWidth } = scene
  const newest = Math.min(last, value.count - 1)
  if (newest < first) return
  const places = scene.candles ? stepsBetween(scene, newest) : partsBetween(scene, newest)

  context.fillStyle = scene.colors('var(--text-3)')
  context.textBaseline = 'alphabetic'
  context.textAlign = 'center'
  const y = (scene.lower ?? scene.main).bottom + 16
  for (const index of places) {
    const lines = value.label(index).split('\n')
    // At the edge, a label under a line moves inwards. One under candles stays at its bar, and goes once it doesn't fit.
    const inset = (scene.candles ? Math.max(...lines.map(widthOf)) : labelWidth - LABEL_GAP) / 2
    const x = Math.max(left + inset, Math.min(right - inset, toX(index)))
    if (scene.candles && x !== toX(index)) continue
    lines.forEach((text, row) => context.fillText(text, x, y + row * LINE_HEIGHT))
  }
}

/** Under candles, labels move with their bars. */
function stepsBetween({ first, slot, joined, labelWidth }: Scene, newest: number): number[] {
  const step = labelStep(labelWidth, slot)
  const places = []
  for (let i = Math.ceil((first - joined) / step) * step + joined; i <= newest; i += step) places.push(i)
  return places
}

/** Under a line, labels keep their places from end to end and change their text. */
function partsBetween({ first, left, right, labelWidth }: Scene, newest: number): number[] {
  const points = newest - first
  // Few points don't part evenly, and the last label moves towards the one before it, by half its width.
  const fits = (parts: number) =>
    (Math.floor(points / parts) / points) * (right - left) >= labelWidth * 1.5 - LABEL_GAP / 2
  const parts = [4, 3, 2].find((count) => count <= points && fits(count)) ?? 1
  const places = Array.from({ length: parts + 1 }, (_, i) => first + Math.round((points * i) / parts))
  return [...new Set(places)]
}
