import type { ChartValue } from '@/charts/value'
import { $tr } from '@/locale'
import { formatNumber, formatPercent } from '@/ui/format'

/** What a strategy's curve can show. */
export type CurveKind = 'return' | 'equity' | 'drawdown'
export const CURVE_KINDS: readonly CurveKind[] = ['return', 'equity', 'drawdown']

/** In percent of the initial value; null without one. */
export const returnsOn = (values: readonly number[], start: number | null = null) =>
  start !== null && start > 0 ? values.map((value) => ((value - start) / start) * 100) : null

/** In percent below the highest value so far: 0 or less. Null while there was nothing to lose. */
export function drawdownsOf(values: readonly number[]): (number | null)[] {
  let peak = -Infinity
  return values.map((value) => {
    peak = Math.max(peak, value)
    return peak > 0 ? ((value - peak) / peak) * 100 : null
  })
}

/** Green if it has risen, red if it has fallen. A null is a gap. */
export function curveChart(
  kind: CurveKind,
  values: readonly (number | null)[],
  label: (index: number) => string,
): ChartValue {
  const known = values.filter((value) => value !== null)
  const isLoss = kind === 'drawdown' || (known.at(-1) ?? 0) < (known[0] ?? 0)
  const decimals = Math.max(...known.map(Math.abs)) < 10 ? 1 : 0
  return {
    count: values.length,
    label,
    series: [
      {
        kind: 'line',
        name: $tr(`strategy.detail.curve.${kind}`),
        values,
        color: isLoss ? 'var(--down)' : 'var(--up)',
        area: 0.1,
      },
    ],
    axis: {
      format: (value) =>
        kind === 'equity'
          ? formatNumber(value, 0)
          : formatPercent(kind === 'drawdown' ? Math.abs(value) : value, decimals),
    },
  }
}
