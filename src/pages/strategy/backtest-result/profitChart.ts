/*
 * Turns a run's closed trades into two charts: the return as it grows, and the profit of each
 * trade. Both take their points from the returnCurve module, give null when there is nothing to
 * draw, and share one way to label times. The profit chart also works out its own axis.
 */
import type { ChartValue, TipRow, ValueAxis } from '@/charts/value'
import { $tr } from '@/locale'
import { formatTime } from '@/platform/time'
import type { BacktestRecord } from '@/strategy/backtest/record'
import { closedTrades, returnCurve, type ReturnPoint } from '@/strategy/backtest/returnCurve'
import { curveChart } from '@/strategy/performance/curveChart'
import { formatNumber, formatSignedMoneyText, formatSignedPercent, signTone, trimZeros } from '@/ui/format'

/** The growth of the run's return, trade by trade; null if it isn't known. */
export function returnChart(run: BacktestRecord): ChartValue | null {
  const points = returnCurve(run)
  if (!points) return null
  const values = points.map(({ value }) => value)
  return {
    ...curveChart('return', values, labelOf(points.map(({ time }) => time))),
    // Stands after the spread, so that it wins over a tip from curveChart. An index means the same
    // point in the values, the labels and here.
    tip: (index) => tipOf(points[index]!),
  }
}

function tipOf({ value, time, trade }: ReturnPoint): TipRow[] {
  const rows = [
    { label: formatTime(time, '{y}-{m}-{d} {h}:{i}', 'shanghai'), value: '' },
    tipRow('strategy.detail.curve.return', formatSignedPercent(value), value),
  ]
  // A point need not belong to a trade; then the tip ends with the return.
  if (!trade) return rows
  const { pnl } = trade
  return [...rows, tipRow('strategy_backtest_result_pages_text37', formatSignedMoneyText(pnl), pnl)]
}

function tipRow(label: string, value: string, number: number): TipRow {
  const tone = signTone(number)
  return { label: $tr(label), value, toneClass: tone ? `is-${tone}` : '' }
}

/** The profit of each trade, in USDT. */
export function profitChart({ trades }: BacktestRecord): ChartValue | null {
  const closed = closedTrades(trades)
  if (!closed.length) return null
  const values = closed.map(({ pnl }) => pnl)
  return {
    count: values.length,
    label: labelOf(closed.map(({ exitTime }) => exitTime)),
    series: [
      {
        kind: 'line',
        name: $tr('strategy_backtest_result_pages_text37'),
        values,
        color: 'var(--accent)',
        smooth: true,
        area: 0.12,
      },
    ],
    axis: { ...profitAxis(values), format: (value) => trimZeros(formatNumber(value)) },
  }
}

/** If the trades span more than one day, the day stands above the time. */
function labelOf(times: readonly number[]) {
  // Days are told apart in the same zone as the labels, or trades around midnight could lose their
  // date.
  const days = new Set(times.map((time) => formatTime(time, '{m}-{d}', 'shanghai')))
  const pattern = days.size > 1 ? '{m}-{d}\n{h}:{i}' : '{h}:{i}'
  return (index: number) => formatTime(times[index]!, pattern, 'shanghai')
}

/** Round ends with about four steps between them, and some room around the values. */
export function profitAxis(values: readonly number[]): Required<Pick<ValueAxis, 'min' | 'max' | 'step'>> {
  // An empty list would give infinite ends; profitChart returns null before it comes to that.
  const [least, most] = [Math.min(...values), Math.max(...values)]
  // 12 percent of the span, or of the value itself if all are equal. At least 1, so that the step
  // can't be 0.
  const room = Math.max(0.12 * (most - least || Math.abs(most)), 1)
  // For -5 and 20 the room is 3, and (25 + 6) / 4 = 7.75 is rounded up to 10. The ends -8 and 23
  // then move out to -10 and 30.
  const step = roundStep((most - least + 2 * room) / 4)
  return {
    min: Math.floor((least - room) / step) * step,
    max: Math.ceil((most + room) / step) * step,
    step,
  }
}

function roundStep(size: number): number {
  // The power of ten at or below the size: 0.6 has 0.1, and as 6 is above 5, the step is 10 * 0.1
  // = 1.
  const power = 10 ** Math.floor(Math.log10(size))
  return power * ([1, 2, 5].find((digit) => size / power <= digit) ?? 10)
}
