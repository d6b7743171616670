import type { TipRow } from '@/charts/value'
import { $tr } from '@/locale'
import type { KlineBar } from '@/market/candle'
import { formatChangePercent, splitPrice } from '@/market/priceText'
import { formatTime } from '@/platform/time'
import { formatCompactAmount, formatNumber } from '@/ui/format'
import { DAY, periodOf, type PeriodName } from './periods'

export const LABELS = {
  time: 'market_detail_pages_text12',
  open: 'market_detail_pages_text16',
  high: 'market_detail_pages_text17',
  low: 'market_detail_pages_text18',
  close: 'market_detail_pages_text19',
  change: 'market_detail_pages_text20',
  volume: 'market_detail_pages_text21',
}

export const toneOf = (change: number) => (change > 0 ? 'is-up' : change < 0 ? 'is-down' : '')

/** Shortened from ten million on: for the cheapest coins it can reach billions. */
export const volumeText = (value: number | null | undefined) =>
  (value ?? 0) < 1e7 ? formatNumber(value) : formatCompactAmount(value)

/** Formats the bars of a period; `decimals` are those of the pair's price. */
export function barTexts(period: PeriodName, decimals: number) {
  const { seconds, months } = periodOf(period)
  const day = months ? '{y}-{m}' : '{m}-{d}'
  const axisPattern = seconds >= DAY ? day : seconds >= 3600 ? '{m}-{d} {h}:{i}' : '{h}:{i}'
  const pattern = seconds >= DAY ? '{y}-{m}-{d}' : '{y}-{m}-{d} {h}:{i}'

  /** Pads with blanks as wide as the missing zeros, so that the figures line up. */
  function price(value: number): string {
    const { text, zeros } = splitPrice(value, decimals)
    return value ? text + zeros.replace('.', '\u2008').replaceAll('0', '\u2007') : '0'
  }
  const time = (bar: KlineBar) => formatTime(bar.time * 1000, pattern)
  return {
    time,
    axisTime: (bar: KlineBar) => formatTime(bar.time * 1000, axisPattern),
    /** The rows of the panel for a selected bar. */
    rows(bar: KlineBar): TipRow[] {
      const { open, high, low, close, volume } = bar
      const change = close - open
      const percent = open > 0 ? (change / open) * 100 : 0
      const toneClass = toneOf(change)
      return [
        { label: $tr(LABELS.time), value: time(bar) },
        { label: $tr(LABELS.open), value: price(open) },
        { label: $tr(LABELS.high), value: price(high), toneClass: 'is-up' },
        { label: $tr(LABELS.low), value: price(low), toneClass: 'is-down' },
        { label: $tr(LABELS.close), value: price(close), toneClass },
        { label: $tr(LABELS.change), value: `${change > 0 ? '+' : ''}${price(change)}`, toneClass },
        { label: `${$tr(LABELS.change)}%`, value: formatChangePercent(percent), toneClass },
        { label: $tr(LABELS.volume), value: volumeText(volume) },
      ]
    },
  }
}
