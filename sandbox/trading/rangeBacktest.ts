/** One of the candles that the test runs on. */
export interface Bar {
  high: number
  low: number
  close: number
}

interface RangeRules {
  /** USDT per entry. */
  notional: number
  leverage: number
  feeRate: number
  /** How far inside the range it enters and leaves, as shares of the range's width. */
  entryInset: number
  exitInset: number
  /** USDT that one cycle may lose. */
  maxLoss: number
  /** How many candles define the range. */
  window: number
}

/**
 * The same candles always give the same result. Each cycle has one entry: further entries of a live grid are left out.
 */
export function testRange(bars: Bar[], rules: RangeRules) {
  const { notional, leverage, feeRate, entryInset, exitInset, maxLoss } = rules
  const window = Math.min(rules.window, Math.floor(bars.length / 2))
  const fee = notional * feeRate
  const result = { net: 0, open: 0, fees: 0, orders: 0, cycles: 0, margin: 0 }
  let position: { side: 1 | -1; entry: number; target: number } | undefined

  for (const [at, bar] of bars.entries()) {
    if (at < window) continue
    if (position) {
      const { side, entry, target } = position
      const gainAt = (price: number) => ((price - entry) / entry) * notional * side
      const isDone = side > 0 ? bar.high >= target : bar.low <= target
      const isLost = gainAt(side > 0 ? bar.low : bar.high) <= -maxLoss
      result.open = gainAt(bar.close)
      if (!isDone && !isLost) continue
      result.net += (isLost ? -maxLoss : gainAt(target)) - 2 * fee
      result.open = 0
      result.cycles += 1
      result.orders += 1
      result.fees += fee
      position = undefined
      continue
    }
    const seen = bars.slice(at - window, at)
    const low = Math.min(...seen.map((it) => it.low))
    const high = Math.max(...seen.map((it) => it.high))
    const width = high - low
    const [bottom, top] = [low + entryInset * width, high - entryInset * width]
    if (bar.low <= bottom) position = { side: 1, entry: bottom, target: high - exitInset * width }
    else if (bar.high >= top) position = { side: -1, entry: top, target: low + exitInset * width }
    if (!position) continue
    result.orders += 1
    result.fees += fee
    result.margin = notional / leverage
  }
  return result
}
