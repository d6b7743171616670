let last = -Infinity
let setBack = 0

/**
 * The phone's time in ms, except that it never goes back. For how old something is, and how long it lasts: on a phone
 * whose clock was ahead and is corrected, old prices and balances would otherwise stay new for hours.
 */
export function steadyNow(): number {
  const now = Date.now()
  setBack += Math.max(0, last - now)
  last = now
  return now + setBack
}
