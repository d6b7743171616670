import {
  BaselineSeries,
  CandlestickSeries,
  HistogramSeries,
  LineSeries as PlainSeries,
  LineType,
  type AutoscaleInfoProvider,
  type IChartApiBase,
  type ISeriesApi,
  type LineWidth,
  type SeriesDataItemTypeMap,
  type SeriesType,
} from 'lightweight-charts'
import type { ColorReader } from './colors'
import type { Candle, ChartSeries, LineSeries } from './value'

export type EngineSeries = ISeriesApi<SeriesType, number>
type Item = SeriesDataItemTypeMap<number>[SeriesType]

const UNSEEN = 'transparent'

export const isLower = (series: ChartSeries) =>
  series.kind === 'columns' || (series.kind === 'line' && series.lower === true)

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
  }
  if (series.kind === 'columns') return chart.addSeries(HistogramSeries, common) as EngineSeries
  if (series.kind === 'candles') {
    const [up, down] = [colors('var(--up)'), colors('var(--down)')]
    const look = { upColor: up, wickUpColor: up, downColor: down, wickDownColor: down, borderVisible: false }
    return chart.addSeries(CandlestickSeries, { ...common, ...look }) as EngineSeries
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

/** Gives the engine what has changed since `before`: as a rule the newest point alone. */
export function feedSeries(
  engine: EngineSeries,
  series: ChartSeries,
  before: ChartSeries | null,
  candles: readonly Candle[] | null,
  colors: ColorReader,
): void {
  const itemAt = (index: number) => itemOf(series, index, candles, colors)
  const count = pointsOf(series).length
  const held = before ? pointsOf(before).length : 0
  const from = before ? firstChange(before, series) : 0
  if (from === 0 || from < held - 1 || count < held || endsInGap(series, from)) {
    engine.setData(Array.from({ length: count }, (_, index) => itemAt(index)))
  } else {
    for (let index = from; index < count; index++) engine.update(itemAt(index))
  }
}

function itemOf(
  series: ChartSeries,
  index: number,
  candles: readonly Candle[] | null,
  colors: ColorReader,
): Item {
  if (series.kind === 'candles') {
    const { open, high, low, close } = series.bars[index]!
    return { time: index, open, high, low, close }
  }
  const value = series.values[index]
  if (value === null || value === undefined) return { time: index }
  if (series.kind === 'columns') {
    const candle = candles?.[index]
    const rises = series.tone === 'sign' ? value >= 0 : !candle || candle.close >= candle.open
    return { time: index, value, color: colors(rises ? 'var(--up)' : 'var(--down)', 0.5) }
  }
  return { time: index, value, ...(isBeforeGap(series, index) ? gapLook(series) : {}) }
}

/** The engine draws on across missing values, in the look of the point before them. */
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

/** A first value after missing ones changes the look of the point before them too. */
const endsInGap = (series: ChartSeries, index: number) =>
  series.kind === 'line' && series.values[index - 1] === null && typeof series.values[index] === 'number'

const pointsOf = (series: ChartSeries): readonly (Candle | number | null)[] =>
  series.kind === 'candles' ? series.bars : series.values

/** The first point that differs; the number of points when none does. */
function firstChange(before: ChartSeries, after: ChartSeries): number {
  const [old, now] = [pointsOf(before), pointsOf(after)]
  const shared = Math.min(old.length, now.length)
  let index = 0
  while (index < shared && isSame(old[index]!, now[index]!)) index++
  // A column takes its colour from its candle, which may change alone.
  return after.kind === 'columns' ? Math.min(index, now.length - 1) : index
}

function isSame(a: Candle | number | null, b: Candle | number | null): boolean {
  if (a === b) return true
  if (a === null || b === null || typeof a === 'number' || typeof b === 'number') return false
  return a.open === b.open && a.high === b.high && a.low === b.low && a.close === b.close
}
