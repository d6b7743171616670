import type { Point } from './window'

/** Who gets a move of one finger. It is decided once one direction clearly leads. */
export type Owner = 'undecided' | 'page' | 'chart'

const DIRECTION_LEAD = 1.15
const PAN_START_PX = 4
const TAP_TOLERANCE_PX = 15
const TAP_MAX_MS = 800

export function ownerOf(dx: number, dy: number, reach: number): Owner {
  const across = Math.abs(dx)
  const along = Math.abs(dy)
  if (across < reach && along < reach) return 'undecided'
  if (along > across * DIRECTION_LEAD) return 'page'
  return across > along * DIRECTION_LEAD ? 'chart' : 'undecided'
}

export interface GestureEvents {
  /** Fingers have come down or lifted: the next moves count from what is in view now. */
  hold: () => void
  /** One or two fingers have moved from where they were at `hold`. */
  drag: (from: readonly Point[], to: readonly Point[]) => void
  /** The gesture belongs to the chart, not to the page. */
  take: () => void
  tap: (point: Point) => void
  /** A finger rests where it came down. Returns whether the chart takes the gesture. */
  rest: (point: Point) => boolean
  end: () => void
}

/**
 * Tells drags, pinches and taps on a chart from scrolling the page. Every move is measured from where the fingers
 * came down, so a lost event does no harm.
 */
export function createGesture(reach: () => number, events: GestureEvents) {
  let base: readonly Point[] = []
  let latest: readonly Point[] = []
  let owner: Owner = 'undecided'
  let first: Point = { x: 0, y: 0 }
  let startedAt = 0
  let farthest = 0

  function take() {
    if (owner === 'chart') return
    owner = 'chart'
    events.take()
  }

  function rebase(points: readonly Point[]) {
    base = latest = points.slice(0, 2)
    events.hold()
  }

  return {
    get active() {
      return base.length > 0
    },

    /** Returns whether fingers have joined. A gesture under way goes on with all of them. */
    down(points: readonly Point[]): boolean {
      if (!points[0] || points.length <= base.length) return false
      if (!base.length) {
        owner = 'undecided'
        first = points[0]
        startedAt = performance.now()
        farthest = 0
      }
      rebase(points)
      return true
    },

    /** Returns whether the chart takes the move, so that the page must not scroll. */
    move(points: readonly Point[]): boolean {
      const [from] = base
      const [to] = points
      if (!from || !to) return false
      if (points.length > base.length && base.length < 2) rebase(points)
      if (points.length < base.length) return owner === 'chart'
      latest = points.slice(0, 2)

      if (base.length === 2) {
        take()
        farthest = Infinity
        events.drag(base, latest)
        return true
      }
      const dx = to.x - from.x
      const dy = to.y - from.y
      farthest = Math.max(farthest, Math.hypot(to.x - first.x, to.y - first.y))
      if (owner === 'undecided') {
        const decided = ownerOf(dx, dy, reach())
        if (decided === 'chart') take()
        else owner = decided
      }
      if (owner !== 'chart') return false
      if (Math.abs(dx) >= PAN_START_PX) events.drag(base, latest)
      return true
    },

    /** To be called when the first finger has been down for a while. */
    rest() {
      const [finger] = latest
      if (finger && latest.length === 1 && owner === 'undecided' && events.rest(finger)) take()
    },

    /** Fingers have lifted. The gesture goes on with those that stay. */
    up(staying: readonly Point[], cancelled = false) {
      if (!base.length) return
      if (staying.length) return rebase(staying)
      const quick = performance.now() - startedAt < TAP_MAX_MS
      if (!cancelled && owner !== 'page' && farthest < TAP_TOLERANCE_PX && quick) events.tap(first)
      base = latest = []
      events.end()
    },

    /** What is in view has changed under the fingers: further moves count from here. */
    restart() {
      if (base.length) rebase(latest)
    },
  }
}
