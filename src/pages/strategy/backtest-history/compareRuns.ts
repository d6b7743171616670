/*
 * Sets two backtest runs side by side: their figures with the better one marked, the settings that
 * differ, and both returns in one chart. Figures and settings end as rows of the same shape, while
 * the chart first puts both curves on one shared list of times. The order of the pair holds
 * throughout, so position 0 is the same run in the sides, the colours, the series and the mark for
 * the better one.
 */
import type { ChartValue } from '@/charts/value'
import { $tr } from '@/locale'
import { formatTime } from '@/platform/time'
import { backtestFigures, backtestLabel } from '@/strategy/backtest/backtestTexts'
import type { BacktestFigures, BacktestRecord } from '@/strategy/backtest/record'
import { returnCurve } from '@/strategy/backtest/returnCurve'
import { NO_YES } from '@/strategy/settings/options'
import { buildStartSettingRows, orderAmountRow } from '@/strategy/settings/shownSettings'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatPercent } from '@/ui/format'

export type Pair<Item> = readonly [Item, Item]

/** The colours of the two, in the chart and beside their names. */
export const RUN_COLORS: Pair<string> = ['var(--ma5)', 'var(--ma10)']

export interface ComparedRow {
  label: string
  sides: Pair<Pick<Figure, 'value' | 'tone'>>
  /** Which of the two did better; null if neither did or nobody can tell. */
  better: 0 | 1 | null
}

/** With the better direction, higher or lower. A number of trades has none. */
const FIGURES = {
  totalReturn: 1,
  totalPnl: 1,
  annualizedReturn: 1,
  maxDrawdown: -1,
  winRate: 1,
  profitFactor: 1,
  sharpeRatio: 1,
  totalTrades: 0,
  avgHoldMinutes: 0,
} as const satisfies Partial<Record<keyof BacktestFigures, -1 | 0 | 1>>

export function compareFigures(runs: Pair<BacktestRecord>): ComparedRow[] {
  const names = Object.keys(FIGURES) as (keyof typeof FIGURES)[]
  // Figures are matched to names by position below, so backtestFigures has to give one for each
  // name, in this order.
  const [first, second] = runs.map((run) => backtestFigures(run, names)) as [Figure[], Figure[]]
  return names.map((name, at) => {
    const [one, other] = [runs[0].figures[name], runs[1].figures[name]]
    // Positive if the first run leads. Drawdowns of 8 and 2 give (8 - 2) * -1 = -6, so the second
    // is better. A weight of 0 or an unknown figure gives no lead, like a tie.
    const lead = one === null || other === null ? 0 : (one - other) * FIGURES[name]
    return {
      label: backtestLabel(name, runs),
      sides: [first[at]!, second[at]!],
      better: lead > 0 ? 0 : lead < 0 ? 1 : null,
    }
  })
}

/** The settings in which the two differ. */
export function differentSettings(runs: Pair<BacktestRecord>): ComparedRow[] {
  // Settings are matched by label, so two rows of one run with the same label would count as one,
  // with the later value.
  const [first, second] = runs.map(
    (run) => new Map(settingRows(run).map(({ label, value }) => [label, value])),
  ) as [Map<string, string>, Map<string, string>]
  // The first run's order is kept, and labels that only the second has come after. A missing
  // setting reads "--", so it equals one that is there but unknown.
  return [...new Set([...first.keys(), ...second.keys()])]
    .map((label) => ({ label, values: [first.get(label) ?? '--', second.get(label) ?? '--'] as const }))
    .filter(({ values: [one, other] }) => one !== other)
    .map(({ label, values: [one, other] }) => ({
      label,
      sides: [{ value: one }, { value: other }],
      better: null,
    }))
}

function settingRows({ strategyName, form, steps }: BacktestRecord): Figure[] {
  const { symbol = '', order, backtestMode, klineCount, backtestStart, backtestEnd } = form
  // Undefined means that the run doesn't say. It must not reach the lookup in NO_YES, and ends as
  // "--" instead of "no".
  const switches = {
    strategy_backtest_pages_text26: form.autoCancelOrder,
    strategy_backtest_pages_text27: form.autoCloseOpposite,
    strategy_backtest_pages_text28: form.reverseOpen,
  }
  // The mode picks the label as well as the value. A run over dates and one over 500 klines
  // therefore give two rows, each with "--" on the other side.
  const rows: { label: string; value?: string | number }[] = [
    { label: 'strategy_import_pine_pages_text20', value: strategyName },
    backtestMode === 'time'
      ? {
          label: 'strategy_backtest_result_pages_text27',
          value: [backtestStart, backtestEnd].map((time) => (time ? dayOf(time) : '--')).join(' ~ '),
        }
      : { label: 'strategy_backtest_result_pages_text26', value: klineCount },
    { label: 'strategy_backtest_result_pages_text34', value: form.initCash },
    ...buildStartSettingRows(form),
    ...(order ? [orderAmountRow({ symbol, order })] : []),
    ...steps,
    ...Object.entries(switches).map(([label, isOn]) => ({
      label,
      value: isOn === undefined ? '' : $tr(NO_YES.find(({ value }) => value === isOn)!.label),
    })),
  ]
  // Undefined, an empty text and the number 0 all become "--"; the text "0" stays.
  return rows.map(({ label, value }) => ({ label, value: String(value || '--') }))
}

const dayOf = (time: number) => formatTime(time, '{y}-{m}-{d}', 'shanghai')

/** Both returns over the same days; null if one of them isn't known. */
export function compareChart(runs: Pair<BacktestRecord>): ChartValue | null {
  const curves = runs.map(returnCurve)
  // Times that both runs share appear once. The order must be ascending by number, because
  // valuesAt walks through each curve in one direction.
  const times = [...new Set(curves.flatMap((curve) => curve?.map(({ time }) => time) ?? []))].sort(
    (a, b) => a - b,
  )
  // Past this line both curves are known, which the series below rely on.
  if (curves.includes(null)) return null
  return {
    count: times.length,
    label: (index) => formatTime(times[index]!, '{m}-{d}', 'shanghai'),
    series: curves.map((curve, at) => ({
      kind: 'line',
      name: $tr('strategy.detail.curve.return'),
      values: valuesAt(times, curve!),
      color: RUN_COLORS[at]!,
    })),
    axis: { zero: true, format: (value) => formatPercent(value, 0) },
  }
}

/** Between two trades, a return stays the same. Before the first and after the last, there is none. */
function valuesAt(times: readonly number[], curve: readonly { time: number; value: number }[]) {
  // Counts the curve's points up to the current time and carries on from one time to the next. For
  // times 1, 2, 3, 4 and a curve of 0 at 2 and 5 at 3, the values are null, 0, 5, null.
  let next = 0
  return times.map((time) => {
    while (next < curve.length && curve[next]!.time <= time) next++
    // Strictly later, so that the last point itself is still drawn.
    const isOver = next === curve.length && time > curve[next - 1]!.time
    return next === 0 || isOver ? null : curve[next - 1]!.value
  })
}
