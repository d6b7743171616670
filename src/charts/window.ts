import type { ZoomShare, ZoomWindow } from './value'

export interface Point {
  x: number
  y: number
}

/** Also halves below zero go up. */
const { round } = Math
const clamp = (value: number, low: number, high: number) => Math.max(low, Math.min(high, value))

/** A window of whole points inside the axis; at least `least` stay in view, or all when there are fewer. */
export function clampZoomWindow(total: number, start: number, count: number, least = 2): ZoomWindow {
  const all = Math.max(total, 1)
  const size = Math.min(Math.max(round(count), 2, Math.min(least, all)), all)
  const first = clamp(round(start), 0, all - size)
  return { start: first, end: first + size - 1 }
}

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

/**
 * What is drawn while fingers move: a window whose ends may lie between two points, so that the picture
 * follows the finger to the pixel. `slot` is the width of one point.
 */
export interface View extends ZoomWindow {
  slot: number
}

const countOf = ({ start, end }: ZoomWindow) => end - start + 1

/** One finger has moved by so many pixels since the view was taken. */
export function panView(view: View, dx: number): View {
  const shift = -dx / view.slot
  return { start: view.start + shift, end: view.end + shift, slot: view.slot }
}

/**
 * Two fingers have moved: the points under them stay under them. One gesture widens the view at most fivefold.
 * The fingers' x counts from the left edge of the first point.
 */
export function pinchView(
  view: View,
  from: readonly Point[],
  to: readonly Point[],
  total: number,
  least: number,
): View {
  const count = countOf(view)
  const scale = distance(to) / distance(from)
  const all = Math.max(total, 1)
  const next = clamp(count / Math.max(scale, 0.2), Math.min(Math.max(least, 2), all), all)
  const slot = (view.slot * count) / next
  const held = view.start + middle(from) / view.slot
  const start = held - middle(to) / slot
  return { start, end: start + next - 1, slot }
}

/** The whole points that a view stands for. */
export function wholeWindow(view: ZoomWindow, total: number, least: number): ZoomWindow {
  const count = round(countOf(view))
  return clampZoomWindow(total, (view.start + view.end) / 2 - (count - 1) / 2, count, least)
}

/** The view without what lies beyond the axis. */
export function keepInside(view: ZoomWindow, total: number): ZoomWindow {
  const count = Math.min(countOf(view), Math.max(total, 1))
  const start = clamp(view.start, 0, Math.max(total, 1) - count)
  return { start, end: start + count - 1 }
}

const distance = ([a, b]: readonly Point[]) => (a && b ? Math.hypot(a.x - b.x, a.y - b.y) : 0)
const middle = ([a, b]: readonly Point[]) => ((a?.x ?? 0) + (b?.x ?? a?.x ?? 0)) / 2
