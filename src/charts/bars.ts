/*
 * Draws candles and columns as a custom series of lightweight-charts, with a limit to their width.
 * The engine hands its data to `update` and later has the renderer paint it, so both share the
 * variable `data`. When bars get narrower than a pixel, the engine joins neighbours with the merge
 * function given to `barView`: candles keep the extremes of both, columns the longer one.
 */
import {
  customSeriesDefaultOptions,
  type CustomConflationContext,
  type CustomData,
  type CustomSeriesOptions,
  type ICustomSeriesPaneView,
  type PaneRendererCustomData,
} from 'lightweight-charts'

/** A candle, or a column that stands on zero. */
export interface Bar extends CustomData<number> {
  /** The body's ends. */
  from: number
  to: number
  high: number
  low: number
  rises: boolean
}

export interface BarLook {
  up: string
  down: string
  /** Width as a share of the room per bar, from 0 to 1. */
  share: number
  /** Maximum width in px. */
  widest: number
}

type Pair = [CustomConflationContext<number, Bar>, CustomConflationContext<number, Bar>]

/** Merges two neighbours that are narrower than a pixel. */
export const mergeCandles = (...[{ data: a }, { data: b }]: Pair): Bar => ({
  ...a,
  to: b.to,
  high: Math.max(a.high, b.high),
  low: Math.min(a.low, b.low),
  rises: b.to >= a.from,
})
/**
 * Compares the lengths regardless of sign: of -5 and 3, -5 stays. Of equal ones the first stays.
 */
export const mergeColumns = (...[{ data: a }, { data: b }]: Pair): Bar =>
  Math.abs(b.to) > Math.abs(a.to) ? b : a

/** Bars with a maximum width, which the engine's own ones lack. */
export function barView(
  { up, down, share, widest }: BarLook,
  merge: (...pair: Pair) => Bar,
): ICustomSeriesPaneView<number, Bar, CustomSeriesOptions> {
  let data: PaneRendererCustomData<number, Bar> | undefined

  const renderer: ReturnType<ICustomSeriesPaneView<number, Bar>['renderer']> = {
    draw(target, toY) {
      if (!data?.visibleRange) return
      const { bars, visibleRange, barSpacing, conflationFactor } = data
      target.useBitmapCoordinateSpace(({ context, horizontalPixelRatio, verticalPixelRatio }) => {
        // Whole pixels, with the wick in the middle.
        const wick = Math.max(1, Math.floor(horizontalPixelRatio))
        // With a spacing of 10, no merging, a share of 0.8, a maximum of 6 and a pixel ratio of 2,
        // this is min(8, 6) * 2 = 12 device pixels.
        const room = Math.min(barSpacing * conflationFactor * share, widest) * horizontalPixelRatio
        // The same width goes on both sides of the wick, which keeps it centred: a room of 12 and
        // a wick of 2 give 5 + 2 + 5. In a narrow room only the wick's width is left.
        const side = Math.max(0, Math.round((room - wick) / 2))
        const yOf = (value: number) => Math.round((toY(value) ?? 0) * verticalPixelRatio)

        // One pass per colour, so that the fill style is set twice and not for each bar.
        for (const rises of [true, false]) {
          context.fillStyle = rises ? up : down
          for (let i = visibleRange.from; i < visibleRange.to; i++) {
            const { x, originalData: bar } = bars[i]!
            if (bar.rises !== rises) continue
            const left = Math.round(x * horizontalPixelRatio - wick / 2)
            const top = yOf(Math.max(bar.from, bar.to))
            // Where both ends fall on the same pixel, the body is still as high as the wick is
            // wide, and so remains visible.
            const bottom = Math.max(yOf(Math.min(bar.from, bar.to)), top + wick)
            context.fillRect(left - side, top, wick + 2 * side, bottom - top)
            const high = yOf(bar.high)
            const low = yOf(bar.low)
            // Wicks are drawn only where they stick out of the body, so a bar whose extremes are
            // its ends has none.
            if (high < top) context.fillRect(left, high, wick, top - high)
            if (low > bottom) context.fillRect(left, bottom, wick, low - bottom)
          }
        }
      })
    },
  }

  return {
    renderer: () => renderer,
    update: (next) => (data = next),
    // The engine scales to all of these and takes the last, `to`, as the current price. `from`
    // isn't passed, so `high` and `low` have to enclose it.
    priceValueBuilder: ({ high, low, to }) => [high, low, to],
    // An item without `to` has only a time and leaves a gap.
    isWhitespace: (item): item is Bar => !('to' in item),
    defaultOptions: () => customSeriesDefaultOptions,
    conflationReducer: merge,
  }
}
