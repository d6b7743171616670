import type { ChartValue, ZoomShare, ZoomWindow } from './value'

export interface Point {
  x: number
  y: number
}

/** Unlike `toFixed`, rounds negative halves up too. */
const { round } = Math
const clamp = (value: number, low: number, high: number) => Math.max(low, Math.min(high, value))

/** A window of whole points inside the axis; at least `least` stay in view, or all when there are fewer. */
export function clampZoomWindow(total: number, start: number, count: number, least = 2): ZoomWindow {
  const all = Math.max(total, 1)
  const size = Math.min(Math.max(round(count), 2, Math.min(least, all)), all)
  const first = clamp(round(start), 0, all - size)
  return { start: first, end: first + size - 1 }
}

/** The closest zoom of a curve: 5 % of its points, and at least two. */
export const leastSpan = (count: number) => Math.max(2, Math.ceil(count * 0.05))

/** A window that may be given in percent of the axis, as whole points. */
export function readZoomWindow(total: number, given: ZoomWindow | ZoomShare = {}, least = 2): ZoomWindow {
  const last = Math.max(total - 1, 0)
  const { start, end } =
    'start' in given
      ? given
      : {
          start: Math.floor(((given.from ?? 0) / 100) * last),
          end: Math.ceil(((given.to ?? 100) / 100) * last),
        }
  return clampZoomWindow(total, start, end - start + 1, least)
}

/** What is drawn while fingers move. Its ends may lie between two points, so that the chart moves smoothly. */
export interface View extends ZoomWindow {
  /** Of the plot, in pixels. */
  width: number
  /** Candles stand in the middle of their place; a line runs from edge to edge. */
  inset: boolean
}

const countOf = ({ start, end }: ZoomWindow) => end - start + 1

/** Pixels from one point to the next. */
export const slotOf = ({ start, end, width, inset }: View) =>
  Math.max(width, 1) / Math.max(end - start + (inset ? 1 : 0), 1)

/** The point nearest to a place in the plot, and where that point stands. */
export function pointAt(view: View, x: number, count: number): { index: number; x: number } {
  const slot = slotOf(view)
  const middle = view.inset ? 0.5 : 0
  const index = clamp(round(view.start + x / slot - middle), 0, count - 1)
  return { index, x: (index - view.start + middle) * slot }
}

/** One finger has moved by this many pixels since the view was taken. */
export function panView(view: View, dx: number): View {
  const shift = -dx / slotOf(view)
  return { ...view, start: view.start + shift, end: view.end + shift }
}

/**
 * Two fingers have moved: the points under them stay under them. One gesture widens the view at most
 * fivefold. The fingers' x counts from the left edge of the plot.
 */
export function pinchView(
  view: View,
  from: readonly Point[],
  to: readonly Point[],
  total: number,
  least: number,
): View {
  const scale = distance(to) / distance(from)
  if (!(scale > 0 && scale < Infinity)) return view
  const all = Math.max(total, 1)
  const count = clamp(countOf(view) / Math.max(scale, 0.2), Math.min(Math.max(least, 2), all), all)
  const next = { ...view, end: view.start + count - 1 }
  const shift = middle(from) / slotOf(view) - middle(to) / slotOf(next)
  return { ...next, start: next.start + shift, end: next.end + shift }
}

/** A view rounded to whole points. */
export function wholeWindow(view: ZoomWindow, total: number, least: number): ZoomWindow {
  const count = round(countOf(view))
  return clampZoomWindow(total, (view.start + view.end) / 2 - (count - 1) / 2, count, least)
}

/** Moves a view back onto the axis. */
export function keepInside(view: ZoomWindow, total: number): ZoomWindow {
  const count = Math.min(countOf(view), Math.max(total, 1))
  const start = clamp(view.start, 0, Math.max(total, 1) - count)
  return { start, end: start + count - 1 }
}

/** Where the point with this key stands now; -1 when it is gone. */
export function placeOf(
  key: number | string,
  { count, key: keyOf }: Pick<ChartValue, 'count' | 'key'>,
): number {
  if (!keyOf) return -1
  for (let i = 0; i < count; i++) if (keyOf(i) === key) return i
  return -1
}

const distance = ([a, b]: readonly Point[]) => (a && b ? Math.hypot(a.x - b.x, a.y - b.y) : 0)
const middle = ([a, b]: readonly Point[]) => ((a?.x ?? 0) + (b?.x ?? a?.x ?? 0)) / 2
