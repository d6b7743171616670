/*
 * Paints what surrounds the engine's own series on the canvas: grid lines below them, then dots,
 * the selection and texts above. Both entry points read the same scene for a frame and change
 * nothing in it. The context, however, is shared by all steps, so a step that changes dashes or
 * line width has to put them back.
 */
import { across, bandsOf, DASHES, stroke, type Context, type Mark, type Scene } from './scene'
import { paintTexts } from './texts'
import type { LineSeries } from './value'

/** Below the series: the grid. */
export function paintBehind(context: Context, scene: Scene): void {
  context.strokeStyle = scene.colors('var(--line)')
  for (const band of bandsOf(scene)) {
    for (const value of band.ticks) across(context, scene, band.toY(value))
  }
}

/** Above the series: the selected point and all texts. */
export function paintOver(context: Context, scene: Scene): void {
  // Candles fill the whole width and have their labels inside, so there is nothing to rub out. For
  // lines, the clearing must come first, or it would cut off dots at the edge and wipe out the
  // labels.
  if (!scene.candles) {
    rubOutside(context, scene)
    paintLonePoints(context, scene)
  }
  if (scene.mark) paintMark(context, scene, scene.mark)
  paintTexts(context, scene)
}

/** Clears what the engine has drawn outside the plot, where the labels go. */
function rubOutside(context: Context, { left, right, width, height, main, lower }: Scene): void {
  const bottom = (lower ?? main).bottom
  // The extra pixel spares a line on the bottom edge: at 376 it is stroked at 376.5 and fills the
  // row up to 377.
  context.clearRect(0, bottom + 1, width, height - bottom)
  context.clearRect(0, 0, left, height)
  context.clearRect(right, 0, width - right, height)
}

function paintMark(context: Context, scene: Scene, { index, y }: Mark): void {
  const { value, toX, left, right, colors } = scene
  const x = toX(index)
  // The selected point may have been moved out of view; one pixel of tolerance keeps a mark right
  // at the edge.
  if (x < left - 1 || x > right + 1) return
  context.strokeStyle = colors('var(--text-3)')
  context.setLineDash(DASHES)
  for (const { top, bottom } of bandsOf(scene)) stroke(context, x, top, x, bottom)
  if (y !== undefined && scene.candles) across(context, scene, y)
  // Without this, the outlines of the dots and later strokes would be dashed as well.
  context.setLineDash([])
  if (scene.candles) return
  for (const series of value.series) {
    if (series.kind === 'line') paintDot(context, scene, series, index, 4.5)
  }
}

/** Points between two gaps, which no line would show. */
function paintLonePoints(context: Context, scene: Scene): void {
  for (const series of scene.value.series) {
    if (series.kind !== 'line') continue
    // An index outside the data counts as missing, so a single value at either end gets its dot.
    // Neighbours are looked up in all data, not just in view.
    const isMissing = (index: number) => (series.values[index] ?? null) === null
    for (let i = scene.first; i <= scene.last; i++) {
      // The point itself may be missing too; `paintDot` then paints nothing.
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
  // The dashed lines of a mark come after the lone points and set no width themselves.
  context.lineWidth = 1
}
