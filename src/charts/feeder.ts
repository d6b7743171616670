import type { IChartApiBase } from 'lightweight-charts'
import { feedSeries, type EngineSeries } from './series'
import { candlesOf, EMPTY_VALUE, type ChartSeries, type ChartValue, type ZoomWindow } from './value'

const NOTHING: ZoomWindow = { start: 0, end: -1 }

/** Gives the engine the series of a value, but only the points around the view: it gets slower with each point. */
export function createFeeder(chart: IChartApiBase<number>) {
  let value = EMPTY_VALUE
  let held: { series: ChartSeries; engine: EngineSeries }[] = []
  let part = NOTHING

  const isEmpty = () => part.end < part.start

  /** Enough for one gesture: a pinch widens the view at most fivefold. */
  function partAround({ start, end }: ZoomWindow): ZoomWindow {
    const reach = 2 * (end - start + 1)
    return {
      start: Math.max(0, Math.floor(start - reach)),
      end: Math.min(value.count - 1, Math.ceil(end + reach)),
    }
  }

  const isWithin = (window: ZoomWindow, { start, end }: ZoomWindow) =>
    window.start >= start && Math.min(window.end, value.count - 1) <= end

  function feed(next: ZoomWindow): boolean {
    const candles = candlesOf(value)
    let isNews = false
    held.forEach((one, place) => {
      const series = value.series[place]!
      const before = isEmpty() ? null : { series: one.series, part }
      if (feedSeries(one.engine, series, next, before, candles)) isNews = true
      one.series = series
    })
    part = next
    return isNews
  }

  return {
    get part() {
      return part
    },

    /** Replaces all series; the new ones have no points yet. */
    replace(series: readonly ChartSeries[], add: (series: ChartSeries) => EngineSeries) {
      for (const { engine } of held) chart.removeSeries(engine)
      held = series.map((one) => ({ series: one, engine: add(one) }))
      part = NOTHING
    },

    /**
     * Takes a new value, of which `window` will be in view. `isShifted`: points were added in front. Returns whether
     * anything has changed in the engine, which then paints.
     */
    take(next: ChartValue, window: ZoomWindow, isShifted: boolean): boolean {
      const heldNewest = part.end === value.count - 1
      value = next
      const newest = next.count - 1
      const grown = { start: part.start, end: heldNewest ? newest : Math.min(part.end, newest) }
      return feed(isEmpty() || isShifted || !isWithin(window, grown) ? partAround(window) : grown)
    },

    /** Makes sure that the engine has the points of a window. */
    reach(window: ZoomWindow) {
      if (!isWithin(window, part)) feed(partAround(window))
    },

    /** Loads the points for the next gesture. Returns whether anything has changed. */
    settle(window: ZoomWindow): boolean {
      const wanted = partAround(window)
      if (wanted.start === part.start && wanted.end === part.end) return false
      feed(wanted)
      return true
    },

    /** Makes the engine paint again. */
    repaint: () => held[0]?.engine.applyOptions({}),
    /** The series above all others. */
    top: () => held.at(-1)?.engine,
  }
}
