import type { DayFigure } from './figures'

/** Everything is in percent of the plot's height, from the bottom. */
interface DayBars {
  /** Where gains start upwards and losses downwards. */
  zero: number
  bars: { bottom: number; height: number }[]
}

/** How much of the smallest gain or loss stays visible. */
const SLIVER = 3.2

/** Gains and losses share the height in proportion to the largest of each. */
export function layOutBars(days: readonly DayFigure[]): DayBars {
  const values = days.map(({ value }) => value)
  const gain = Math.max(0, ...values)
  const loss = Math.max(0, ...values.map((value) => -value))
  const share = (loss / (gain + loss || 1)) * 100
  const zero = Math.min(Math.max(share, loss && SLIVER), gain ? 100 - SLIVER : 100)
  return {
    zero,
    bars: values.map((value) => {
      if (value === 0) return { bottom: zero, height: 0 }
      const full = value > 0 ? ((100 - zero) * value) / gain : (zero * -value) / loss
      const height = Math.max(full, SLIVER)
      return { bottom: value > 0 ? zero : zero - height, height }
    }),
  }
}
