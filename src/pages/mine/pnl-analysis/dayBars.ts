import type { DayFigure } from './figures'

/** All in percent of the plot's height, from its bottom. */
interface DayBars {
  /** Where gains stand and losses hang. */
  zero: number
  bars: { bottom: number; height: number }[]
}

/** So much shows of the smallest gain or loss. */
const SLIVER = 3.2

/** Gains and losses share the height as the largest of each compare. */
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
