import type { ChartSeries, ValueAxis } from './value'

/** Room above and below the values, in parts of their span; and the span of values that are all the same. */
const ROOM = {
  candles: { room: 0.22, flat: 0.006 },
  line: { room: 0.08, flat: 0.2 },
  columns: { room: 0.35, flat: 0.2 },
}

/** The ends of a scale for these values, by the rules of its axis and its first series. */
export function scaleAround(
  lowest: number,
  highest: number,
  series: Pick<ChartSeries, 'kind'> & { tone?: string },
  axis: ValueAxis,
): [low: number, high: number] {
  const fromZero = axis.zero || series.tone === 'candle'
  const low = fromZero ? Math.min(lowest, 0) : lowest
  const high = fromZero ? Math.max(highest, 0) : highest
  const { room, flat } = ROOM[series.kind]
  const space = (high - low || Math.abs(high) * flat || 1) * room
  // Columns stand on zero: no room below it.
  return [
    axis.min ?? (fromZero && low === 0 ? 0 : low - space),
    axis.max ?? (fromZero && high === 0 && low < 0 ? 0 : high + space),
  ]
}

/** The next round step: 1, 2, 5 or 10 times a power of ten. */
export function niceAxisStep(rough: number): number {
  if (!Number.isFinite(rough) || rough <= 0) return 1
  const power = 10 ** Math.floor(Math.log10(rough))
  const step = [1, 2, 5, 10].find((factor) => rough / power <= factor) ?? 10
  return step * power
}

/** The round values between two ends, about as many as asked for. */
export function ticksBetween(low: number, high: number, wanted: number, fixedStep?: number): number[] {
  const step = fixedStep ?? niceAxisStep((high - low) / wanted)
  const first = Math.ceil(low / step - 1e-9)
  const last = Math.floor(high / step + 1e-9)
  // One line alone gives no measure.
  if (!fixedStep && first === last) return ticksBetween(low, high, wanted, niceAxisStep(step / 2.5))
  // Counted in steps, so that 0.3 doesn't become 0.30000000000000004.
  const digits = Math.max(0, 2 - Math.floor(Math.log10(step)))
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, i) =>
    Number(((first + i) * step).toFixed(Math.min(digits, 20))),
  )
}

/** Every n-th point gets a label. As n is a power of two, zooming in adds labels between the others. */
export function labelStep(labelWidth: number, slot: number): number {
  return 2 ** Math.max(0, Math.ceil(Math.log2(labelWidth / Math.max(slot, 1e-6))))
}
