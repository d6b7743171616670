import {
  BaselineSeries,
  LineSeries as PlainSeries,
  LineType,
  type AutoscaleInfoProvider,
  type IChartApiBase,
  type ISeriesApi,
  type LineWidth,
  type SeriesDataItemTypeMap,
  type SeriesType,
} from 'lightweight-charts'
import { barView, mergeCandles, mergeColumns, type Bar } from './bars'
import type { ColorReader } from './colors'
import type { Candle, ChartSeries, LineSeries, ZoomWindow } from './value'

export type EngineSeries = ISeriesApi<SeriesType, number>
type Item = SeriesDataItemTypeMap<number>[SeriesType] | Bar

const UNSEEN = 'transparent'

export const isLower = (series: ChartSeries) =>
  series.kind === 'columns' || (series.kind === 'line' && series.lower === true)

/** Identifies the looks of series, without their data. */
export const lookOf = (series: readonly ChartSeries[]) =>
  JSON.stringify(series, (key, entry) => (['values', 'bars', 'name'].includes(key) ? undefined : entry))

/** Puts a series into the engine, without its data. */
export function addSeries(
  chart: IChartApiBase<number>,
  series: ChartSeries,
  colors: ColorReader,
  autoscaleInfoProvider: AutoscaleInfoProvider,
): EngineSeries {
  const common = {
    priceScaleId: isLower(series) ? 'lower' : 'right',
    autoscaleInfoProvider,
    priceLineVisible: false,
    lastValueVisible: false,
    // We paint the figures ourselves; without this, the engine formats unused ones in every frame.
    priceFormat: { type: 'custom' as const, formatter: () => '' },
  }
  if (series.kind !== 'line') {
    const isCandle = series.kind === 'candles'
    const look = {
      up: colors('var(--up)', isCandle ? 1 : 0.5),
      down: colors('var(--down)', isCandle ? 1 : 0.5),
      share: isCandle ? 0.8 : 0.66,
      widest: isCandle ? (series.widest ?? 10) : Infinity,
    }
    const view = barView(look, isCandle ? mergeCandles : mergeColumns)
    return chart.addCustomSeries(view, common) as EngineSeries
  }

  const color = colors(series.color)
  const line = {
    ...common,
    lineWidth: (series.width ?? 2) as LineWidth,
    lineType: series.smooth ? LineType.Curved : LineType.Simple,
  }
  if (series.area === undefined) return chart.addSeries(PlainSeries, { ...line, color }) as EngineSeries
  const [near, far] = typeof series.area === 'number' ? [series.area, series.area] : series.area
  return chart.addSeries(BaselineSeries, {
    ...line,
    baseValue: { type: 'price', price: 0 },
    topLineColor: color,
    bottomLineColor: color,
    topFillColor1: colors(series.color, near),
    topFillColor2: colors(series.color, far),
    bottomFillColor1: colors(series.color, far),
    bottomFillColor2: colors(series.color, near),
  }) as EngineSeries
}

/**
 * Gives the engine a part of a series, or only what has changed since `before`, mostly the newest point. Returns
 * whether anything has changed.
 */
export function feedSeries(
  engine: EngineSeries,
  series: ChartSeries,
  { start, end }: ZoomWindow,
  before: { series: ChartSeries; part: ZoomWindow } | null,
  candles: readonly Candle[] | null,
): boolean {
  const itemAt = (index: number) => itemOf(series, index, candles)
  const isLonger = before?.part.start === start && before.part.end <= end
  const from = isLonger ? firstChange(before.series, series, before.part) : start
  if (!isLonger || from === start || from < before.part.end || closesGap(series, from, end)) {
    engine.setData(Array.from({ length: end - start + 1 }, (_, place) => itemAt(start + place)))
    return true
  }
  for (let index = from; index <= end; index++) engine.update(itemAt(index))
  return from <= end
}

function itemOf(series: ChartSeries, index: number, candles: readonly Candle[] | null): Item {
  if (series.kind === 'candles') {
    const { open, high, low, close } = series.bars[index]!
    return { time: index, from: open, to: close, high, low, rises: close >= open }
  }
  const value = series.values[index]
  if (value === null || value === undefined) return { time: index }
  if (series.kind === 'columns') {
    const candle = candles?.[index]
    const rises = series.tone === 'sign' ? value >= 0 : !candle || candle.close >= candle.open
    return { time: index, from: 0, to: value, high: Math.max(value, 0), low: Math.min(value, 0), rises }
  }
  return { time: index, value, ...(isBeforeGap(series, index) ? gapLook(series) : {}) }
}

/** The engine connects points across a gap, in the colour of the point before it: that one becomes transparent. */
const isBeforeGap = ({ values }: LineSeries, index: number) =>
  values[index + 1] === null && values.slice(index + 2).some((value) => value !== null)

const gapLook = ({ area }: LineSeries) =>
  area === undefined
    ? { color: UNSEEN }
    : {
        topLineColor: UNSEEN,
        bottomLineColor: UNSEEN,
        topFillColor1: UNSEEN,
        topFillColor2: UNSEEN,
        bottomFillColor1: UNSEEN,
        bottomFillColor2: UNSEEN,
      }

/** A value that ends a gap changes the look of the point before the gap. */
const closesGap = (series: ChartSeries, from: number, end: number) =>
  series.kind === 'line' &&
  series.values
    .slice(from, end + 1)
    .some((value, i) => value !== null && series.values[from + i - 1] === null)

const pointsOf = (series: ChartSeries): readonly (Candle | number | null)[] =>
  series.kind === 'candles' ? series.bars : series.values

/** The first point of the part that differs; the one after it when none does. */
function firstChange(before: ChartSeries, after: ChartSeries, { start, end }: ZoomWindow): number {
  const [old, now] = [pointsOf(before), pointsOf(after)]
  let index = start
  while (index <= end && isSame(old[index] ?? null, now[index] ?? null)) index++
  // Columns take their colour from the candles.
  return after.kind === 'columns' ? Math.min(index, end) : index
}

function isSame(a: Candle | number | null, b: Candle | number | null): boolean {
  if (a === b) return true
  if (a === null || b === null || typeof a === 'number' || typeof b === 'number') return false
  return a.open === b.open && a.high === b.high && a.low === b.low && a.close === b.close
}
