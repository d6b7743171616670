/*
 * Sorts the figures of a backtest and of live runs into four cards: trades, exits, signals and
 * live. buildSections puts all four together and at the end drops those with nothing to show. For
 * the backtest's cards, distribute turns counts that make up a whole into the parts of a bar, and
 * lists lone counts and further figures as text. Live figures bypass this and become rows, one for
 * each name that the service sends.
 */
import { fieldsOf, type Fields } from '@/api/fields'
import { $tr } from '@/locale'
import { withClock } from '@/platform/days'
import { formatDateTimeMs, formatDecimalText } from '@/bitget/format'
import type { BgRecordCardModel } from '@/bitget/records/recordCard'
import { feeFigure, gainFigure } from '@/bitget/records/recordFigures'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, onlyKnown } from '@/ui/format'

/** Figures of a backtest or of live runs in a card. Parts of a whole show as bars. */
export interface MetricSection extends BgRecordCardModel {
  bars: Part[][]
}

/** One part of a whole, such as the winning trades. */
export interface Part {
  label: string
  value: string
  amount: number
  tone: 'up' | 'down' | 'flat'
}

/**
 * The order of a list is the order of the parts in its bar. The tone does more than colour: a part
 * with the tone flat is dropped if its count is 0.
 */
type PartNames = [name: string, label: string, tone: Part['tone']][]

const OUTCOMES: PartNames = [
  ['win_trades', 'mine_index_pages_bitgetDetailWinTrades', 'up'],
  ['lose_trades', 'mine_index_pages_bitgetDetailLoseTrades', 'down'],
  ['flat_trades', 'mine_index_pages_bitgetDetailFlatTrades', 'flat'],
]
const SIDES: PartNames = [
  ['long_trades', 'mine_index_pages_bitgetDetailLongTrades', 'up'],
  ['short_trades', 'mine_index_pages_bitgetDetailShortTrades', 'down'],
]
const EXITS: PartNames = [
  ['take_profit_exits', 'mine_index_pages_bitgetDetailExitTakeProfit', 'up'],
  ['stop_loss_exits', 'mine_index_pages_bitgetDetailExitStopLoss', 'down'],
  ['opposite_signal_exits', 'mine_index_pages_bitgetDetailExitOpposite', 'flat'],
]
const SIGNALS: PartNames = [
  ['long_signals', 'mine_index_pages_bitgetDetailLongSignals', 'up'],
  ['short_signals', 'mine_index_pages_bitgetDetailShortSignals', 'down'],
]

/** The sections of a strategy's second tab, without those that have no data. */
export function buildSections(tested: Fields, live: object, source: string): MetricSection[] {
  const count = (name: string, label: string): Figure => ({ label, value: formatCount(tested.value(name)) })
  // Kept in a constant because it serves twice: as a figure, and to decide whether the signals
  // card gets its note.
  const ambiguous = count('ambiguous_bars', 'mine_index_pages_bitgetDetailAmbiguousBars')
  const badge = source ? { text: source } : undefined
  return [
    {
      key: 'trades',
      title: $tr('mine_index_pages_bitgetDetailSectionTrades'),
      badge,
      ...distribute(
        tested,
        [OUTCOMES, SIDES],
        [
          gainFigure('mine_index_pages_bitgetDetailNetPnl', tested.value('net_pnl')),
          feeFigure('mine_index_pages_bitgetDetailTotalFee', tested.value('total_fee')),
          count('adds_total', 'mine_index_pages_bitgetDetailAddsTotal'),
          count('max_consecutive_wins', 'mine_index_pages_bitgetDetailMaxWinStreak'),
          count('max_consecutive_losses', 'mine_index_pages_bitgetDetailMaxLoseStreak'),
        ],
      ),
    },
    {
      key: 'exits',
      title: $tr('mine_index_pages_bitgetDetailSectionExits'),
      badge,
      ...distribute(tested, [EXITS]),
    },
    {
      key: 'signals',
      title: $tr('mine_index_pages_bitgetDetailSectionSignals'),
      badge,
      note: ambiguous.value === '--' ? undefined : $tr('mine_index_pages_bitgetDetailAmbiguousNote'),
      ...distribute(
        tested,
        [SIGNALS],
        [
          count('signal_bars', 'mine_index_pages_bitgetDetailSignalBars'),
          count('bars', 'mine_index_pages_bitgetDetailBars'),
          count('evaluated_bars', 'mine_index_pages_bitgetDetailEvaluatedBars'),
          count('skipped_insufficient_history', 'mine_index_pages_bitgetDetailSkippedBars'),
          ambiguous,
          count('window_bars', 'mine_index_pages_bitgetDetailWindowBars'),
        ],
      ),
    },
    {
      key: 'live',
      title: $tr('mine_index_pages_bitgetDetailSectionLive'),
      badge: { text: $tr('mine_index_pages_bitgetDetailLive'), tone: 'accent' as const },
      items: [],
      bars: [],
      rows: Object.keys(live).map((name) => liveFigure(fieldsOf(live), name)),
    },
  ].filter(({ bars, figures = [], rows = [] }: MetricSection) => bars.length + figures.length + rows.length)
}

/**
 * A bar needs two parts or more and an amount above 0. So 5 and 3 make one, while 0 and 0 have no
 * shares to draw and a lone 8 has nothing to be compared with.
 */
const isBar = (parts: Part[]) => parts.length > 1 && parts.some(({ amount }) => amount > 0)

/** A whole with no parts, or just one, makes no bar: it goes to the other figures. */
function distribute(
  tested: Fields,
  wholes: PartNames[],
  others: Figure[] = [],
): Pick<MetricSection, 'bars' | 'figures' | 'items'> {
  const all = wholes.map((names) =>
    names.flatMap(([name, label, tone]): Part[] => {
      // Text such as "3" counts as a number too. A missing count is null and must stay distinct
      // from 0, which is a known result.
      const amount = tested.number(name)
      // It isn't worth mentioning that none ended even.
      const isIdle = amount === 0 && tone === 'flat'
      // Unknown and negative counts vanish, as does a flat 0: of 5 wins, 3 losses and 0 flat
      // trades, two parts remain.
      return amount === null || amount < 0 || isIdle
        ? []
        : [{ label, value: formatCount(amount), amount, tone }]
    }),
  )
  // Uses the same test as the bars below, so a count is either in a bar or among the figures, and
  // none is lost or shown twice.
  const loose = all.filter((parts) => !isBar(parts)).flat()
  return {
    items: [],
    bars: all.filter(isBar),
    figures: onlyKnown([...loose.map(({ label, value }) => ({ label, value })), ...others]),
  }
}

/** The service may add figures at any time. One that the app doesn't know keeps the service's name. */
const LIVE_LABELS: Record<string, string> = {
  total_trades: 'mine_index_pages_bitgetDetailTotalTrades',
  net_pnl: 'mine_index_pages_bitgetDetailNetPnl',
  total_fee: 'mine_index_pages_bitgetDetailTotalFee',
  updated_at_ms: 'mine_index_pages_bitgetDetailUpdatedAt',
}

/**
 * The profit gets its sign from gainFigure, as in +1.50. A name that ends in _ms or _utc is read
 * as a time. The rest show as a number if they are one, so "0.80" becomes 0.8, else as the
 * service's text, or -- if that is empty. Unlike the backtest's figures, unknown ones keep their
 * row.
 */
function liveFigure(field: Fields, name: string): Figure {
  const label = LIVE_LABELS[name] ?? name
  if (name === 'net_pnl') return gainFigure(label, field.value(name))
  if (/_(ms|utc)$/.test(name)) return { label, value: withClock(formatDateTimeMs(field.time(name))) }
  const number = formatDecimalText(field.value(name))
  return { label, value: number === '--' ? field.line(name) || '--' : number }
}
