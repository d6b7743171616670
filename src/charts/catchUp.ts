import type { Point } from './window'

const TIME = 140

/**
 * A browser tells of a finger only when it has gone some 15 px. A chart that jumped there would feel loose:
 * it makes up for that way softly, while the finger goes on.
 */
export function createCatchUp(show: (from: readonly Point[], to: readonly Point[]) => void) {
  let from: readonly Point[] = []
  let to: readonly Point[] = []
  let missed: readonly Point[] | null = null
  let since = 0
  let frame = 0

  function paint() {
    const left = Math.max(0, 1 - (performance.now() - since) / TIME) ** 2
    frame = left > 0 ? requestAnimationFrame(paint) : 0
    show(
      from,
      to.map(({ x, y }, i) => ({ x: x - missed![i]!.x * left, y: y - missed![i]!.y * left })),
    )
  }

  const stop = () => cancelAnimationFrame(frame)

  return {
    /** The next step is the first from a new hold. */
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
