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
  /** When the service reported it, in ms. */
  readAt: number
}

/** The position at the latest price. If not all of its figures can be updated, they stay as the service sent them. */
export function positionNow<Position extends PricedPosition>(
  position: Position,
  { lastPrice, pricedAt }: MarketQuote,
): Position {
  const { side, size, leverage, entryPrice, markPrice, pnl, roe, readAt } = position
  if (lastPrice <= 0) return position
  const gainFrom = (price: number) => (lastPrice - price) * (size ?? 0) * (side === 'short' ? -1 : 1)

  if (markPrice === null) {
    const isKnown = pnl !== null || !side || !size || !entryPrice
    return { ...position, markPrice: lastPrice, pnl: isKnown ? pnl : gainFrom(entryPrice) }
  }
  if (pricedAt <= readAt || !side || !size || !leverage || !entryPrice || pnl === null || roe === null)
    return position
  const gain = gainFrom(markPrice)
  const margin = (entryPrice * size) / leverage
  return { ...position, markPrice: lastPrice, pnl: pnl + gain, roe: roe + (gain / margin) * 100 }
}
