/*
 * Turns the daily rows of an instance into a line chart of net profit, with a tip that lists the
 * other figures of the day. Labels, keys, values and tips all use an index into the same reversed
 * copy of the rows, so they must keep the same order.
 */
import type { ChartValue, TipRow } from '@/charts/value'
import { $tr } from '@/locale'
import { formatCount, formatPercent, formatShortAmount, signTone } from '@/ui/format'
import { formatDecimalText, formatSignedAmount } from '../format'
import type { BgDailyRow } from './dailyRows'
import { partialNote } from './recordTexts'

const TEXTS = 'mine_index_pages_bitget'

/**
 * What an instance has earned each day. A day that isn't completely known is a gap. The rows start with the newest
 * day.
 */
export function dailyChart(rows: readonly BgDailyRow[]): ChartValue {
  // Copied first, because `reverse` changes an array in place and the rows belong to the caller.
  const days = [...rows].reverse()
  // "2024-05-01" becomes "05-01"; a day in another form stays whole.
  const short = days.map(({ day }) => day.replace(/^\d{4}-(?=\d\d-\d\d$)/, ''))
  // Over more than a year, the same day and month occur twice.
  const isLong = new Set(short).size < short.length
  return {
    count: days.length,
    // With both 2023-05-01 and 2024-05-01, "05-01" would be ambiguous, so then all labels carry
    // the year.
    label: (index) => (isLong ? days[index]!.day : short[index]!),
    // The full day even where the label is short, as short forms can repeat.
    key: (index) => days[index]!.day,
    series: [
      {
        kind: 'line',
        name: $tr(`${TEXTS}CurveSeriesDaily`),
        values: days.map(({ netPnl }) => (netPnl === null ? null : Number(netPnl))),
        color: 'var(--accent)',
        smooth: true,
        area: 0.12,
      },
    ],
    axis: { zero: true, format: formatShortAmount },
    // An index without a day gives an empty tip.
    tip: (index) => (days[index] ? tipOf(days[index]) : []),
  }
}

function tipOf(row: BgDailyRow): TipRow[] {
  // Without a tone the class stays empty, rather than becoming "is-" with nothing behind it.
  const tone = signTone(row.netPnl)
  return [
    { label: row.day, value: '' },
    {
      label: $tr(`${TEXTS}StatsNetPnl`),
      value: formatSignedAmount(row.netPnl),
      toneClass: tone ? `is-${tone}` : '',
    },
    { label: $tr(`${TEXTS}StatsWinRate`), value: formatPercent(row.winRate) },
    { label: $tr(`${TEXTS}StatsTrades`), value: formatCount(row.trades) },
    { label: $tr(`${TEXTS}StatsWins`), value: formatCount(row.wins) },
    { label: $tr(`${TEXTS}StatsLosses`), value: formatCount(row.losses) },
    { label: $tr(`${TEXTS}StatsVolume`), value: formatDecimalText(row.volume, 2) },
    ...(row.partial ? [{ label: partialNote(row.missing), value: '' }] : []),
  ]
}
