/*
 * Holds the chart's periods in one table, from which the type of the names, the guard, the lookup
 * and the sheet's list are derived. A new entry is thus a valid name at once and also appears on
 * the sheet, while the period bar has a list of its own.
 */
import type { KlineInterval } from '@/market/interval'

interface Period {
  label: string
  /** Approximate for months, whose bars follow the calendar. */
  seconds: number
  /** The bars to fetch; longer periods are combined from them. */
  interval: KlineInterval
  /** In view at first. */
  bars: number
  /**
   * Set only where a bar spans whole months; the other periods have an exact length in seconds.
   */
  months?: number
}

const HOUR = 3600
export const DAY = 86_400

/**
 * `satisfies` checks the entries but keeps their names, which `PeriodName` needs; an annotation
 * with Record would leave just `string`. Where `interval` is shorter than the period, several
 * fetched bars make one: 40 bars of '6h' take 240 of '1h'.
 */
export const KLINE_PERIODS = {
  '1m': { label: 'market_detail_pages_text22', seconds: 60, interval: '1m', bars: 80 },
  '3m': { label: 'market_detail_pages_text44', seconds: 180, interval: '1m', bars: 76 },
  '5m': { label: 'market_detail_pages_text23', seconds: 300, interval: '5m', bars: 72 },
  '15m': { label: 'market_detail_pages_text24', seconds: 900, interval: '15m', bars: 64 },
  '30m': { label: 'market_detail_pages_text29', seconds: 1800, interval: '30m', bars: 56 },
  '1h': { label: 'market_detail_pages_text25', seconds: HOUR, interval: '1h', bars: 48 },
  '2h': { label: 'market_detail_pages_text45', seconds: 2 * HOUR, interval: '1h', bars: 48 },
  '4h': { label: 'market_detail_pages_text26', seconds: 4 * HOUR, interval: '4h', bars: 42 },
  '6h': { label: 'market_detail_pages_text46', seconds: 6 * HOUR, interval: '1h', bars: 40 },
  '8h': { label: 'market_detail_pages_text47', seconds: 8 * HOUR, interval: '1h', bars: 40 },
  '12h': { label: 'market_detail_pages_text48', seconds: 12 * HOUR, interval: '1h', bars: 36 },
  '1d': { label: 'market_detail_pages_text27', seconds: DAY, interval: '1d', bars: 60 },
  '2d': { label: 'market_detail_pages_text49', seconds: 2 * DAY, interval: '1d', bars: 48 },
  '3d': { label: 'market_detail_pages_text50', seconds: 3 * DAY, interval: '1d', bars: 42 },
  '5d': { label: 'market_detail_pages_text51', seconds: 5 * DAY, interval: '1d', bars: 36 },
  '1w': { label: 'market_detail_pages_text30', seconds: 7 * DAY, interval: '1w', bars: 52 },
  '1M': { label: 'market_detail_pages_text31', seconds: 30 * DAY, interval: '1d', bars: 24, months: 1 },
  '3M': { label: 'market_detail_pages_text52', seconds: 90 * DAY, interval: '1d', bars: 20, months: 3 },
} satisfies Record<string, Period>

export type PeriodName = keyof typeof KLINE_PERIODS

/**
 * Looks at own names only, so that an inherited one such as 'toString' is no period.
 */
export const isPeriod = (name: string): name is PeriodName => Object.hasOwn(KLINE_PERIODS, name)
/**
 * Returned as `Period`, so `months` can be read for any name, also where the entry has none.
 */
export const periodOf = (name: PeriodName): Period => KLINE_PERIODS[name]

/** Shown on the period bar, and on the sheet that its last item opens. */
export const MAIN_PERIODS: readonly PeriodName[] = ['1m', '5m', '15m', '1h', '4h', '1d']
/**
 * Follows the order of the table. '1m' and '5m' are not filtered out, so they stand in both lists.
 */
export const SHEET_PERIODS = (Object.keys(KLINE_PERIODS) as PeriodName[]).filter(
  (name) => !['15m', '1h', '4h', '1d'].includes(name),
)
