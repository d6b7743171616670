/*
 * Builds two cards from an instance's replies: the figures of a period and the earnings day by
 * day. `buildStatsCard` formats the sums that the service has reckoned, whereas `buildDailyCard`
 * first passes the raw rows through `aggregateBgDaily`. Both give null for a reply of the wrong
 * shape, and both tell the reader when figures are incomplete.
 */
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, formatPercent, onlyKnown } from '@/ui/format'
import { aggregateBgDaily, type BgDailyRow } from './dailyRows'
import { averageHoldFigure, feeFigure, gainFigure, plainFigure } from './recordFigures'
import type { BgRecordCardModel, BgRecordTag } from './recordCard'
import { partialNote, wordsOf } from './recordTexts'

/**
 * Keys are put together from this prefix, so a search for a whole key won't find its use here.
 */
const TEXTS = 'mine_index_pages_bitget'

/** The periods of an instance's figures, in days. */
export const STATS_RANGES = [
  { value: '7', label: 'mine_index_pages_bitgetStatsRange7d' },
  { value: '30', label: 'mine_index_pages_bitgetStatsRange30d' },
  { value: '90', label: 'mine_index_pages_bitgetStatsRange90d' },
  { value: '366', label: 'mine_index_pages_bitgetStatsRange1y' },
] as const
/**
 * Written as text, this has to equal one of the values above: 30 chooses "30". Another number
 * would match no choice.
 */
export const USUAL_STATS_DAYS = 30

/**
 * A function and not a constant, so that the text follows the language at the time of the call.
 */
export const partialTag = (): BgRecordTag => ({ text: $tr(`${TEXTS}StatsPartial`), tone: 'warn' })

/** What an instance has earned over this many days. */
export function buildStatsCard(reply: unknown, days = USUAL_STATS_DAYS): BgRecordCardModel | null {
  const data = unwrapData(reply)
  if (!isPlainObject(data)) return null
  const field = fieldsOf(data)
  const isPartial = field.value('partial') === true
  // A count that is missing shows as "--" and a real 0 as "0"; the two must stay apart.
  const count = (label: string, name: string) => ({ label, value: formatCount(field.value(name)) })
  // With one date missing the other stands alone, without the " ~ ". With neither, the dash makes
  // `onlyKnown` drop the row.
  const dates = wordsOf(field.line('start_date'), field.line('end_date'))
  // `main` and `figures` keep their places even if a value is unknown, while `details` lose such
  // rows. The badge and the note hang on the same flag, so they come and go together.
  return {
    key: 'stats',
    title: $tr('mine_index_pages_bitgetCardStats'),
    badge: isPartial ? partialTag() : undefined,
    choices: STATS_RANGES,
    chosen: String(days),
    main: [
      gainFigure(`${TEXTS}StatsNetPnl`, field.value('net_pnl')),
      { label: `${TEXTS}StatsWinRate`, value: formatPercent(field.value('win_rate')) },
    ],
    figures: [
      count(`${TEXTS}StatsTrades`, 'trades'),
      count(`${TEXTS}StatsWins`, 'wins'),
      count(`${TEXTS}StatsLosses`, 'losses'),
      gainFigure(`${TEXTS}StatsGrossPnl`, field.value('gross_pnl')),
      feeFigure(`${TEXTS}DetailTotalFee`, field.value('fees')),
      gainFigure(`${TEXTS}Funding`, field.value('funding')),
    ],
    details: onlyKnown([
      count(`${TEXTS}StatsBreakeven`, 'breakeven'),
      plainFigure(`${TEXTS}StatsVolume`, field.value('volume_usdt')),
      averageHoldFigure(field.number('avg_hold_seconds')),
      count(`${TEXTS}StatsHoldSamples`, 'hold_sample_count'),
      { label: `${TEXTS}StatsRange`, value: dates.join(' ~ ') || '--' },
      { label: `${TEXTS}StatsTimezone`, value: field.line('day_timezone') || '--' },
    ]),
    items: [],
    note: isPartial ? partialNote(field.list('missing')) : undefined,
  }
}

/** Goes without saying where the phone's clock says the same. */
const SERVICE_ZONE = 'Asia/Shanghai'

/**
 * The days go into `daily` and not into `items`, which `buildDailyCard` leaves empty.
 */
export interface BgDailyCardModel extends BgRecordCardModel {
  /** What it has earned today, which its card among the user's strategies says, too. Empty without any trade. */
  today: Figure[]
  /** For `BitgetDailyCurve`, which stands in the card. */
  daily: BgDailyRow[]
}

/** Its earnings day by day, and those of `today`, such as "2024-05-01". */
export function buildDailyCard(reply: unknown, today = ''): BgDailyCardModel | null {
  const data = unwrapData(reply)
  // Without a list there is no card; with an empty list there is one that says so.
  if (!isPlainObject(data) || !Array.isArray(data.daily)) return null
  // Rows of the same day are merged here, so the number in the foot is one of days, not of rows
  // received.
  const daily = aggregateBgDaily(data.daily)
  // A reply that names no zone gets no badge, just like one that names `SERVICE_ZONE`.
  const zone = fieldsOf(data).line('day_timezone')
  // Filtering for `today` gives an empty list when that day has no row, so a day without trades
  // doesn't pass for one that earned 0. A single partial day is enough for the note.
  return {
    key: 'daily',
    title: $tr('mine_index_pages_bitgetCardDaily'),
    clock: true,
    badge: zone && zone !== SERVICE_ZONE ? { text: zone } : undefined,
    items: [],
    today: daily
      .filter(({ day }) => day === today)
      .map(({ netPnl }) => gainFigure(`${TEXTS}StrategyTodayPnl`, netPnl)),
    daily,
    note: daily.some(({ partial }) => partial) ? $tr('mine_index_pages_bitgetDailyPartialNote') : undefined,
    emptyText: daily.length ? undefined : $tr('mine_index_pages_bitgetNoDaily'),
    foot: daily.length ? $tr('mine_index_pages_bitgetDailyCount', { count: daily.length }) : undefined,
  }
}
