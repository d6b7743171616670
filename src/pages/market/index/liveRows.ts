interface Sight {
  /** How far the list is scrolled. */
  top: number
  height: number
  rowHeight: number
  /** Rows of the list. */
  count: number
}

export interface LiveRows {
  start: number
  /** Not included. */
  end: number
}

/** So many rows above and below the sight are live too: who scrolls finds their prices up to date. */
const MARGIN = 4
const MOST = 40

/** The rows whose prices are kept live. */
export function liveRows({ top, height, rowHeight, count }: Sight): LiveRows {
  const inSight = Math.max(1, Math.ceil(height / rowHeight))
  const size = Math.min(MOST, inSight + 2 * MARGIN)
  const first = Math.floor(Math.max(0, top) / rowHeight)
  const start = Math.max(0, Math.min(first - MARGIN, count - size))
  return { start, end: Math.max(start + 1, Math.min(count, start + size)) }
}
