import type { MarketQuote } from './quote'

/** What follows the price of an open position. */
export interface PricedPosition {
  side: 'long' | 'short' | null
  /** In coins, without a sign. */
  size: number | null
  leverage: number | null
  entryPrice: number | null
  markPrice: number | null
  /** In USDT. */
  pnl: number | null
  /** In percent of its margin. */
  roe: number | null
  /** In USDT, if the service says it. */
  margin?: number | null
  /** When the service reported it, in ms. */
  readAt: number
}

/**
 * The position at the latest price. Price, profit and return belong together: if the service leaves out the price or the
 * profit, they are worked out from the price that shows. What can't be updated stays as the service sent it.
 */
export function positionNow<Position extends PricedPosition>(
  position: Position,
  { lastPrice, pricedAt }: MarketQuote,
): Position {
  const { side, size, entryPrice, markPrice, pnl, roe, readAt } = position
  const isPriced = markPrice !== null && pnl !== null
  if (lastPrice <= 0 || (isPriced && pricedAt <= readAt)) return position
  if (!side || !size || !entryPrice) {
    // A price contradicts nothing if it stands alone.
    const isAlone = pnl === null && roe === null
    return isAlone ? { ...position, markPrice: markPrice ?? lastPrice } : position
  }
  const gainFrom = (price: number) => (lastPrice - price) * size * (side === 'short' ? -1 : 1)
  const margin = marginOf(position, entryPrice * size)
  const returnOf = (gain: number) => (margin ? (gain / margin) * 100 : null)

  if (!isPriced || roe === null) {
    const gain = isPriced ? pnl + gainFrom(markPrice) : gainFrom(entryPrice)
    return { ...position, markPrice: lastPrice, pnl: gain, roe: returnOf(gain) }
  }
  const gain = gainFrom(markPrice)
  const more = returnOf(gain)
  return more === null ? position : { ...position, markPrice: lastPrice, pnl: pnl + gain, roe: roe + more }
}

/** A return is rounded. Below this, in percent, it says too little about the margin. */
const TELLING_RETURN = 1

/** Not every service names the margin or the leverage, but a profit and its return imply it. */
function marginOf({ margin, leverage, pnl, roe }: PricedPosition, value: number): number | null {
  if (margin || leverage) return margin || value / leverage!
  const implied = pnl && roe && Math.abs(roe) >= TELLING_RETURN ? (pnl / roe) * 100 : 0
  return implied > 0 ? implied : null
}

/** Without a price, a gain of 0 means that nobody has calculated it. */
export const gainAt = (markPrice: number | null, gain: number | null) =>
  markPrice === null ? gain || null : gain
