import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import type { ChartValue } from '@/charts/value'
import { DAY } from '@/platform/days'
import {
  CURVE_KINDS,
  curveChart as chartOf,
  drawdownsOf,
  returnsOn,
  type CurveKind,
} from '@/strategy/performance/curveChart'

interface EquityCurve {
  points: readonly { day: string; equity: number }[]
  /** The initial money. Null if it isn't known: then there is equity, but no return. */
  capital: number | null
  isBacktest: boolean
}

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
      // The day as the service writes it: in the phone's time zone, it could be the day before.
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

/** How many days it covers; 0 if they can't be read. */
export function curveDays({ points }: EquityCurve): number {
  const [first = NaN, last = NaN] = [points[0], points.at(-1)].map((point) => Date.parse(point?.day ?? ''))
  return Math.round((last - first) / DAY) || 0
}

/** Return and drawdown in percent. */
export function curveValues({ points, capital }: EquityCurve, kind: CurveKind): number[] {
  const equities = points.map(({ equity }) => equity)
  if (kind === 'return') return returnsOn(equities, capital) ?? equities
  return kind === 'equity' ? equities : drawdownsOf(equities).map((fall) => fall ?? 0)
}

export const curveChart = (curve: EquityCurve, kind: CurveKind): ChartValue =>
  chartOf(kind, curveValues(curve, kind), (index) => curve.points[index]!.day.slice(5))
