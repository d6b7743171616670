import type { Point } from './window'

/** Whose a one-finger move is: one axis must clearly lead before it is decided. */
export type Owner = 'undecided' | 'page' | 'chart'

const LEAD = 1.15
const PAN_STEP = 4
const TAP_REACH = 15
const TAP_TIME = 800

export function ownerOf(dx: number, dy: number, reach: number): Owner {
  const across = Math.abs(dx)
  const along = Math.abs(dy)
  if (across < reach && along < reach) return 'undecided'
  if (along > across * LEAD) return 'page'
  return across > along * LEAD ? 'chart' : 'undecided'
}

export interface GestureEvents {
  /** A finger has come down: remember what is in view. */
  hold: () => void
  /** One or two fingers have moved the chart, from where they took hold to where they are. */
  drag: (from: readonly Point[], to: readonly Point[]) => void
  /** The gesture has turned out to be the chart's. */
  take: () => void
  tap: (point: Point) => void
  /** A finger rests where it came down. Returns whether that makes the gesture the chart's. */
  rest: (point: Point) => boolean
  end: () => void
}

/**
 * Tells drags, pinches and taps on a chart from the page's own scrolling. Every step counts from where the
 * fingers came down, so a step that gets lost loses nothing.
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

    /** Whether fingers have joined; with some on the chart already, the gesture goes on with all of them. */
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

    /** Whether the move is the chart's, and the page must not scroll by it. */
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
      if (Math.abs(dx) >= PAN_STEP) events.drag(base, latest)
      return true
    },

    /** To be called when the first finger has been down for a while. */
    rest() {
      const [finger] = latest
      if (finger && latest.length === 1 && owner === 'undecided' && events.rest(finger)) take()
    },

    /** Fingers have lifted; those that stay go on from where they are. */
    up(staying: readonly Point[], cancelled = false) {
      if (!base.length) return
      if (staying.length) return rebase(staying)
      const quick = performance.now() - startedAt < TAP_TIME
      if (!cancelled && owner !== 'page' && farthest < TAP_REACH && quick) events.tap(first)
      base = latest = []
      events.end()
    },

    /** What is in view has changed under resting fingers: they go on from here. */
    restart() {
      if (base.length) rebase(latest)
    },
  }
}
