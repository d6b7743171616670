/*
 * Turns the bars of a chart into the lines and columns of one chosen indicator. `linesOf` picks
 * out the closes and volumes, has `macdOf` or `mainLines` compute on them, and brings each result
 * back to the length of the bars. MACD draws only under the candles; the other indicators share
 * the volume columns and their two averages there.
 */
import type { ChartSeries, LineSeries } from '@/charts/value'
import type { KlineBar } from '@/market/candle'
import { bollingerBands, exponentialAverage, macdOf, movingAverage, type Values } from './indicators'

export const INDICATORS = ['MA', 'EMA', 'MACD', 'VOL', 'BOLL'] as const
export type Indicator = (typeof INDICATORS)[number]

const COLORS = ['var(--ma5)', 'var(--ma10)', 'var(--ma20)']

/**
 * `place` picks the colour and has to be 0, 1 or 2, as COLORS has three entries.
 */
const line = (name: string, place: number, values: Values, lower = false): LineSeries => ({
  kind: 'line',
  name,
  values,
  color: COLORS[place]!,
  width: lower ? 1 : 1.5,
  lower,
})

export interface IndicatorLines {
  /** Over the candles. */
  main: LineSeries[]
  /** Under them: columns first. */
  lower: Exclude<ChartSeries, { kind: 'candles' }>[]
}

/** What an indicator draws. The last bar has no values when it is `unfinished`. */
export function linesOf(
  indicator: Indicator,
  bars: readonly KlineBar[],
  unfinished: boolean,
): IndicatorLines {
  // A bar that still changes would move the averages with it, so it is left out here. `filled`
  // puts a null in its place, which keeps index n of the values on bar n.
  const counted = unfinished ? bars.slice(0, -1) : bars
  const filled = (values: Values) => (unfinished ? [...values, null] : values)
  const closes = counted.map((bar) => bar.close)

  if (indicator === 'MACD') {
    const { dif, dea, macd } = macdOf(closes)
    return {
      main: [],
      lower: [
        { kind: 'columns', name: 'MACD', values: filled(macd), tone: 'sign' },
        line('DIF', 0, filled(dif), true),
        line('DEA', 1, filled(dea), true),
      ],
    }
  }

  // For the two averages only; the columns take the volumes of all bars, the unfinished one too.
  const volumes = counted.map((bar) => bar.volume)
  return {
    main: mainLines(indicator, closes).map(([name, values], place) => line(name, place, filled(values))),
    lower: [
      { kind: 'columns', name: 'VOL', values: bars.map((bar) => bar.volume), tone: 'candle' },
      ...[5, 10].map((length, place) =>
        line(`MA${length}`, place, filled(movingAverage(volumes, length)), true),
      ),
    ],
  }
}

function mainLines(indicator: Indicator, closes: readonly number[]): [string, Values][] {
  if (indicator === 'VOL') return []
  if (indicator === 'BOLL') {
    const { upper, mid, lower } = bollingerBands(closes)
    return [
      ['UP', upper],
      ['MID', mid],
      ['DN', lower],
    ]
  }
  // Both take the values and a length, so 'EMA' gives EMA5, EMA10 and EMA20 in the same way.
  const average = indicator === 'EMA' ? exponentialAverage : movingAverage
  return [5, 10, 20].map((length) => [`${indicator}${length}`, average(closes, length)])
}
