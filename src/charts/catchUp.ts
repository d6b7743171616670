import type { Point } from './window'

const CATCH_UP_MS = 140

/**
 * Browsers report a moving finger only after some 15 px. The chart covers that distance in a short animation
 * instead of a jump.
 */
export function createCatchUp(show: (from: readonly Point[], to: readonly Point[]) => void) {
  let from: readonly Point[] = []
  let to: readonly Point[] = []
  let missed: readonly Point[] | null = null
  let since = 0
  let frame = 0

  function paint() {
    const left = Math.max(0, 1 - (performance.now() - since) / CATCH_UP_MS) ** 2
    frame = left > 0 ? requestAnimationFrame(paint) : 0
    show(
      from,
      to.map(({ x, y }, i) => ({ x: x - missed![i]!.x * left, y: y - missed![i]!.y * left })),
    )
  }

  const stop = () => cancelAnimationFrame(frame)

  return {
    /** The next step starts a new gesture. */
    hold() {
      stop()
      missed = null
    },
    step(start: readonly Point[], now: readonly Point[]) {
      stop()
      from = start
      to = now
      if (!missed) {
        missed = now.map(({ x, y }, i) => ({ x: x - start[i]!.x, y: y - start[i]!.y }))
        since = performance.now()
      }
      paint()
    },
    stop,
  }
}
