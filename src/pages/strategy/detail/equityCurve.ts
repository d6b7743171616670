import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import type { ChartValue } from '@/charts/value'
import { $tr } from '@/locale'
import { formatNumber, formatPercent } from '@/ui/format'

export interface EquityCurve {
  points: readonly { day: string; equity: number }[]
  /** What it began with. Null when nobody knows: then there is equity, but no return. */
  capital: number | null
  isBacktest: boolean
}

export type CurveKind = 'return' | 'equity' | 'drawdown'
export const CURVE_KINDS: readonly CurveKind[] = ['return', 'equity', 'drawdown']

export async function fetchEquityCurve(id: string): Promise<EquityCurve | undefined> {
  const data = unwrapData(await strategyApi.getEquityCurve(id))
  return isPlainObject(data) ? readEquityCurve(data) : undefined
}

/** Points without a time or an equity are left out. */
export function readEquityCurve(data: unknown): EquityCurve {
  const field = fieldsOf(data)
  const capital = field.number('init_cash')
  return {
    points: field.list('points').flatMap((row) => {
      const point = fieldsOf(row)
      // The day as the service writes it: in the zone of the phone it could be the one before.
      const day = point.line('timestamp').split('T')[0]
      const equity = point.number('equity')
      return day && equity !== null ? { day, equity } : []
    }),
    capital: capital !== null && capital > 0 ? capital : null,
    isBacktest: field.line('source').toLowerCase() === 'backtest',
  }
}

export const curveKinds = ({ capital }: EquityCurve): readonly CurveKind[] =>
  CURVE_KINDS.filter((kind) => kind !== 'return' || capital !== null)

/** Return and drawdown in percent. */
export function curveValues({ points, capital }: EquityCurve, kind: CurveKind): number[] {
  if (kind === 'return' && capital !== null)
    return points.map(({ equity }) => ((equity - capital) / capital) * 100)
  if (kind !== 'drawdown') return points.map(({ equity }) => equity)
  let peak = -Infinity
  return points.map(({ equity }) => {
    peak = Math.max(peak, equity)
    return peak > 0 ? ((equity - peak) / peak) * 100 : 0
  })
}

export function curveChart(curve: EquityCurve, kind: CurveKind): ChartValue {
  const values = curveValues(curve, kind)
  const isLoss = kind === 'drawdown' || values.at(-1)! < values[0]!
  const decimals = Math.max(...values.map(Math.abs)) < 10 ? 1 : 0
  return {
    count: values.length,
    label: (index) => curve.points[index]!.day.slice(5),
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
      format: (value) => (kind === 'equity' ? formatNumber(value, 0) : formatPercent(value, decimals)),
    },
  }
}
