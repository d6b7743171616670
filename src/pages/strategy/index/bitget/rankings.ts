/*
 * Loads the plaza's rankings and turns the service's rows into entries for display.
 * usePlazaRankings holds the chosen tab and one loader per ranking; each loader takes its answer
 * from a shared one at module level, which calls fetchRanking and then readRanking. An entry is
 * complete enough to show on its own. Once the strategy's record is known, withRecord returns a
 * fuller copy with its caption, icons and note.
 */
import { ref } from 'vue'
import { bitgetApi } from '@/api/bitget'
import { fieldsOf, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { formatProfitFactor } from '@/bitget/format'
import { sortedLabels, type PlazaStrategy } from '@/bitget/plaza/plazaStrategy'
import { strategyName } from '@/bitget/strategyName'
import { $tr } from '@/locale'
import { formatServiceTime, withClock } from '@/platform/days'
import { sharedAnswer } from '@/session/sharedAnswer'
import {
  formatDrawdown,
  resultsNote,
  toPercentText,
  toSignedPercentText,
  tradingScope,
} from '@/strategy/card/cardFigures'
import { readFigure } from '@/strategy/record/figure'
import type { StrategyLabel } from '@/strategy/record/label'
import { classifyRiskLevel } from '@/strategy/record/risk'
import { riskLevelText } from '@/strategy/risk/riskLabel'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, signTone } from '@/ui/format'
import { useLoaded, type Loaded } from '@/ui/useLoaded'
import type { RankEntry } from '../rankEntry'

/**
 * The values are sent to the service as they are, and also serve as keys of the loaded rankings.
 * Their beginning matters: readResult treats names that start with "return" as gains or losses.
 */
export const RANKINGS = [
  { value: 'return_3d', label: 'bgPlazaRankingReturn3d' },
  { value: 'return_7d', label: 'bgPlazaRankingReturn7d' },
  { value: 'low_drawdown', label: 'bgPlazaRankingLowDrawdown' },
  { value: 'win_rate', label: 'bgPlazaRankingWinRate' },
] as const
type RankingName = (typeof RANKINGS)[number]['value']

export interface PlazaRankEntry extends RankEntry {
  labels: StrategyLabel[]
}

export interface PlazaRanking {
  /** All its figures are from this time, such as "Last 7 days". */
  period: string
  entries: PlazaRankEntry[]
  /** The conditions of the ranking, line by line. */
  notes: string[]
}

async function fetchRanking(name: RankingName): Promise<PlazaRanking> {
  const reply = unwrapData(await bitgetApi.getStrategyRankings({ tab: name, limit: 20 }))
  // readRanking takes a missing list for an empty one, so without this check a malformed reply
  // would look like a ranking that nobody is in.
  if (!isPlainObject(reply) || !Array.isArray(reply.items)) throw new Error('the reply has no ranking')
  return readRanking(name, reply)
}

/**
 * Rows without an id are dropped, and conditions that are unknown leave no line in the notes. It
 * makes no request itself.
 */
export function readRanking(name: RankingName, reply: object): PlazaRanking {
  const field = fieldsOf(reply)
  // Stands in for rows whose own figure has no label.
  const label = field.line('label') || '--'
  return {
    period: field.line('window_label'),
    entries: field
      .list('items')
      .map((row) => readEntry(name, row, label))
      .filter(({ id }) => id),
    notes: [readTerms(field), field.line('basis_note')].filter(Boolean),
  }
}

/**
 * Reads one row without failing on gaps: a missing rank becomes 0, a missing title "--" and a
 * missing id "", by which readRanking then drops the row. The risk is judged by the labels alone,
 * and the note stays empty until withRecord fills it in.
 */
function readEntry(name: RankingName, row: unknown, label: string): PlazaRankEntry {
  const field = fieldsOf(row)
  const primary = fieldsOf(field.record('primary'))
  const labels = sortedLabels(field.list('labels'))
  return {
    id: field.id('bg_strategy_id'),
    rank: Math.trunc(field.number('rank') ?? 0),
    title: strategyName(row) || '--',
    icon_light: field.line('icon_light'),
    icon_dark: field.line('icon_dark'),
    caption: captionOf({
      symbol: field.line('symbol').toUpperCase(),
      timeframe: field.line('timeframe'),
      riskLevel: classifyRiskLevel({ labels }),
    }),
    result: { label: primary.line('label') || label, ...readResult(name, primary), note: '' },
    figures: readFigures(field.record('secondary')),
    labels,
  }
}

/**
 * Used for the row and for the record alike, so both captions have the same form, such as
 * "BTC/USDT · 15m · 中风险". Empty parts are filtered out, so an unknown risk leaves no trailing dot.
 */
function captionOf({
  symbol,
  timeframe,
  riskLevel,
}: Pick<PlazaStrategy, 'symbol' | 'timeframe' | 'riskLevel'>): string {
  return [tradingScope({ symbol, period: timeframe }), riskLevelText(riskLevel)].filter(Boolean).join(' · ')
}

/** The row itself leaves out the icon and the leverage of the test, and its drawdown is only that of some days. */
export const withRecord = (entry: PlazaRankEntry, record: PlazaStrategy | null): PlazaRankEntry =>
  record
    ? {
        ...entry,
        caption: captionOf(record),
        icon_light: entry.icon_light || record.icon_light,
        icon_dark: entry.icon_dark || record.icon_dark,
        result: { ...entry.result, note: resultsNote(record) },
      }
    : entry

/** Only a return is a gain or a loss, and gets a colour. */
function readResult(name: RankingName, primary: Fields): Pick<Figure, 'value' | 'tone'> {
  // Null if there is no readable number. It is then shown as "--" where the unit isn't percent,
  // and otherwise passed on to the formatters.
  const value = readFigure(primary.value('value'))
  if (primary.line('unit').toLowerCase() !== 'pct') return { value: value === null ? '--' : String(value) }
  const isGain = name.startsWith('return')
  // A return of -2 becomes "-2.00%" with the tone "down". A drawdown of 4 becomes "4.00%" with no
  // tone.
  return isGain
    ? { value: toSignedPercentText(value), tone: signTone(value) }
    : { value: name === 'low_drawdown' ? formatDrawdown(value) : toPercentText(value) }
}

/** The same for each ranking, so that strategies are easy to compare. */
function readFigures(secondary: object): Figure[] {
  // Without this, a row that has no such record would show five dashes. A record with only some of
  // the figures still gives all five, so the columns of different strategies match.
  if (Object.keys(secondary).length === 0) return []
  const field = fieldsOf(secondary)
  // Read once for both the text and the tone, so that sign and colour can't disagree.
  const netReturn = readFigure(field.value('net_return_pct'))
  return [
    { label: 'bgPlazaRankingTrades', value: formatCount(field.value('trades')) },
    { label: 'bgPlazaRankingWinRate', value: toPercentText(readFigure(field.value('win_rate'))) },
    {
      label: 'bgPlazaRankingDrawdown',
      value: formatDrawdown(field.value('max_drawdown_pct')),
      tone: 'down',
    },
    { label: 'bgPlazaRankingProfitFactor', value: formatProfitFactor(field.value('profit_factor')) },
    {
      label: 'bgPlazaRankingNetReturn',
      value: toSignedPercentText(netReturn),
      tone: signTone(netReturn),
    },
  ]
}

/** "Min 10 trades · Updated 03-07 09:05". */
function readTerms(field: Fields): string {
  // A minimum of 0 is no condition, so it is left out, just like an unknown time. If both are
  // missing the result is "", which readRanking filters out.
  const least = Math.trunc(field.number('min_trades') ?? 0)
  const updatedAt = field.time('updated_at_ms')
  return [
    least > 0 && $tr('bgPlazaRankingMinTrades', { count: least }),
    updatedAt &&
      $tr('bgPlazaRankingUpdatedAt', { time: withClock(formatServiceTime(updatedAt, '{m}-{d} {h}:{i}')) }),
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Made once for the module, so screens that use the rankings share the answers. Nothing is fetched
 * here, since the request sits inside the function. The order is that of RANKINGS, and
 * usePlazaRankings relies on it to find an answer by position.
 */
const answers = RANKINGS.map(({ value }) => sharedAnswer(() => fetchRanking(value), { fresh: 60_000 }))

/** Each ranking is loaded when the user first looks at it. */
export function usePlazaRankings() {
  // The ranking of this first tab is the one that loads at once; the others wait until the tab
  // changes to them.
  const tab = ref<RankingName>('return_7d')
  // Object.fromEntries knows its keys only as strings, hence the cast. It holds because each name
  // in RANKINGS gets an entry.
  const rankings = Object.fromEntries(
    RANKINGS.map(({ value }, at) => [
      value,
      useLoaded(answers[at]!.get, { when: () => tab.value === value }),
    ]),
  ) as Record<RankingName, Loaded<PlazaRanking>>
  return { tab, rankings }
}
