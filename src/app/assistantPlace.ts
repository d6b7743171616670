export type Side = 'left' | 'right'

/** Where the floating button is: its left and top edge, or the side where it is tucked in. */
export interface Place {
  x: number
  y: number
  collapsed: boolean
  edgeSide: Side
}

export interface Frame {
  width: number
  height: number
  statusBarHeight: number
}

export const SIZE = 60
/** Less than half of what a finger needs, so that it never covers the middle of a control. */
export const TUCKED_WIDTH = 20
const MARGIN = 16
const TUCK_DISTANCE_PX = 28

const rightLimit = (frame: Frame) => Math.max(MARGIN, frame.width - SIZE - MARGIN)
const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value)
const within = (low: number, value: number, high: number) => Math.min(Math.max(value, low), high)

export function clampPlace(place: Place, frame: Frame): Place {
  const top = frame.statusBarHeight + MARGIN
  const bottom = Math.max(top, frame.height - SIZE - 110)
  const right = rightLimit(frame)
  // Where a tucked-in button comes out again.
  const x = !place.collapsed ? within(MARGIN, place.x, right) : place.edgeSide === 'left' ? MARGIN : right
  return { ...place, x, y: within(top, place.y, bottom) }
}

/** The stored place. If it is missing or broken, the initial one: tucked in on the right. */
export function restorePlace(kept: unknown, frame: Frame): Place {
  const { x, y, collapsed, edgeSide } = (kept ?? {}) as Partial<Record<keyof Place, unknown>>
  const place: Place = {
    x: isFiniteNumber(x) ? x : frame.width,
    y: isFiniteNumber(y) ? y : Math.max(140, frame.height - SIZE - 138),
    collapsed: Boolean(collapsed),
    edgeSide: edgeSide === 'left' ? 'left' : 'right',
  }
  return releasePlace(clampPlace(place, frame), frame)
}

/** Where a dragged button comes to rest: near a side edge, it tucks in. */
export function releasePlace(place: Place, frame: Frame): Place {
  if (place.collapsed) return place
  const edgeSide =
    place.x <= MARGIN + TUCK_DISTANCE_PX
      ? 'left'
      : place.x >= rightLimit(frame) - TUCK_DISTANCE_PX
        ? 'right'
        : undefined
  return edgeSide ? clampPlace({ ...place, collapsed: true, edgeSide }, frame) : place
}

/** The left edge on screen. */
export function leftOf({ x, collapsed, edgeSide }: Place, frame: Frame): number {
  if (!collapsed) return x
  return edgeSide === 'left' ? 0 : frame.width - TUCKED_WIDTH
}
