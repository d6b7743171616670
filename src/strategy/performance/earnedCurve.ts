/*
 * Turns the net values of a performance reply into a list of points, and that list into texts and
 * a chart. Return and drawdown are worked out over the whole series, so a point's figures depend
 * on those before it. The chart and its tip look up the same points by index, and times are shown
 * by the clock of Shanghai.
 */
import { fieldsOf } from '@/api/fields'
import type { ChartValue, TipRow } from '@/charts/value'
import { $tr } from '@/locale'
import { formatTime } from '@/platform/time'
import { formatDrawdown } from '@/strategy/card/cardFigures'
import { formatNumber, formatSignedPercent, signTone, withUnit } from '@/ui/format'
import { curveChart, drawdownsOf, returnsOn, type CurveKind } from './curveChart'

/** A strategy's state at one point in time. */
export interface EarnedPoint {
  time: number
  /** In percent since the first point. */
  return: number
  /** In percent below the highest point so far; 0 or less. */
  drawdown: number
  /** In USDT; null when unknown. */
  equity: number | null
}

/** Return and drawdown are calculated from the net values. Points without a net value or a time are left out. */
export function readEarnedCurve(performance: unknown): EarnedPoint[] {
  const field = fieldsOf(performance)
  // 0 stands for an unknown capital, which leaves equity null unless the point states its own.
  const capital = field.number('initial_equity') ?? 0
  const rows = field.list('series').flatMap((row) => {
    const point = fieldsOf(row, 'shanghai')
    const [time, nav] = [point.time('captured_at'), point.number('nav')]
    // A net value of 0 keeps the row; only null drops it.
    return time && nav !== null ? { time, nav, point } : []
  })
  const navs = rows.map(({ nav }) => nav)
  // Null for the whole curve if the first net value isn't above 0.
  const returns = returnsOn(navs, navs[0])
  const drawdowns = drawdownsOf(navs)
  // With net values 1 and 1.2 and a capital of 200, the second point has a return of 20 and an
  // equity of 240. The service's return and drawdown count only where the calculation gives null,
  // and its drawdown is made negative whatever its sign.
  return rows.map(({ time, nav, point }, i) => ({
    time,
    return: returns?.[i] ?? point.number('return_pct') ?? 0,
    drawdown: drawdowns[i] ?? -Math.abs(point.number('drawdown_pct') ?? 0),
    equity: point.number('equity_usdt') ?? (capital > 0 ? nav * capital : null),
  }))
}

const clock = (time: number, pattern: string) => formatTime(time, pattern, 'shanghai')

/** "2024-05-01 10:03" */
export const formatReportTime = (time: number) => clock(time, '{y}-{m}-{d} {h}:{i}')

/** The days that the points span. */
export function curveSpan(points: readonly EarnedPoint[]): string {
  // First and last by place in the list, so the points must be in order of time.
  const [first, last] = [points[0], points.at(-1)]
  if (!first || !last) return ''
  const [start, end] = [first, last].map(({ time }) => clock(time, '{y}-{m}-{d}'))
  return $tr('strategy.performance.chart.range', { start, end })
}

export function earnedChart(points: readonly EarnedPoint[], kind: CurveKind): ChartValue {
  const chart = curveChart(
    kind,
    points.map((point) => point[kind]),
    (index) => clock(points[index]!.time, '{m}-{d}'),
  )
  return { ...chart, tip: (index) => (points[index] ? tipOf(points[index]) : []) }
}

function tipOf(point: EarnedPoint): TipRow[] {
  return [
    { label: formatReportTime(point.time), value: '' },
    {
      label: $tr('strategy.detail.curve.equity'),
      value: withUnit(formatNumber(point.equity), ' USDT'),
    },
    {
      label: $tr('strategy.detail.curve.return'),
      value: formatSignedPercent(point.return),
      toneClass: toneClass(point.return),
    },
    {
      label: $tr('strategy.detail.curve.drawdown'),
      value: formatDrawdown(point.drawdown),
      toneClass: toneClass(point.drawdown),
    },
  ]
}

function toneClass(value: number): TipRow['toneClass'] {
  const tone = signTone(value)
  return tone ? `is-${tone}` : ''
}
