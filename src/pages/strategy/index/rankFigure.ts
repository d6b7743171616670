/*
 * Turns a row of a ranking into the entry that is shown, with the strategy's record as an optional
 * addition. The tab selects from FIGURES the figure that sorts the ranking, which becomes the
 * result, and two others go beside it. Without a record the entry is complete enough to show;
 * calling again with one can add icons, the sharing badge and the note.
 */
import { $tr } from '@/locale'
import {
  formatDrawdown,
  parsePercentValue,
  resultsNote,
  toPercentText,
  toSignedPercentText,
  tradingScope,
} from '@/strategy/card/cardFigures'
import type { RankingItem, RankTab } from '@/strategy/list/rankings'
import type { StrategyCard } from '@/strategy/record/card'
import { isUserSharedStrategy } from '@/strategy/record/cardState'
import { riskLevelText } from '@/strategy/risk/riskLabel'
import { formatCount, signTone } from '@/ui/format'
import type { PodiumEntry } from './rankEntry'

type RankFigure = { value: string; tone?: 'up' | 'down' }

/** The figure that sorts each ranking. */
const FIGURES: Record<RankTab, { label: string; read: (item: RankingItem) => RankFigure }> = {
  return_3d: { label: 'rank_pages_metric_return_3d', read: (item) => gain(item.return3d) },
  return_7d: { label: 'rank_pages_metric_return_7d', read: (item) => gain(item.return7d) },
  active_today: {
    label: 'rank_pages_metric_today_trades',
    read: ({ trades }) => ({ value: formatCount(trades) }),
  },
  low_drawdown: {
    label: 'rank_pages_metric_drawdown',
    read: ({ maxDrawdown }) => ({ value: formatDrawdown(maxDrawdown) }),
  },
  beginner: {
    label: 'rank_pages_metric_win_rate',
    read: ({ winRate }) => ({ value: toPercentText(winRate) }),
  },
}

/**
 * FIGURES uses this above its definition, which works because its read functions run only after
 * the module has loaded. No other figure here gets a tone.
 */
const gain = (figure: RankingItem['return3d']): RankFigure => ({
  value: toSignedPercentText(figure),
  tone: signTone(parsePercentValue(figure)),
})

/**
 * Leaves out empty parts together with their separator: "20x", "高风险" and null give "20x · 高风险".
 */
const listed = (...words: (string | false | null | undefined)[]) => words.filter(Boolean).join(' · ')

/** Its record knows the risk, and what the row leaves out: the icon, the author, and the leverage of the test. */
export function readRankEntry(tab: RankTab, item: RankingItem, record: StrategyCard | null): PodiumEntry {
  const { id, rank, title, type, symbol, leverage, winRate, maxDrawdown, uses } = item
  const { label, read } = FIGURES[tab]
  // With "||", an empty risk in the record also falls back to the one of the row.
  const risk = riskLevelText(record?.riskLevel || item.riskLevel)
  const sharing = record && isUserSharedStrategy(record) && $tr('strategy.userShare.badge')
  // The figure that already is the result isn't repeated below it. For low_drawdown that leaves
  // the win rate and the 7-day return; for return_3d nothing is removed, so the cut to two drops
  // the 7-day return.
  return {
    id,
    rank,
    title,
    type,
    icon_light: item.icon_light || record?.icon_light,
    icon_dark: item.icon_dark || record?.icon_dark,
    uses,
    caption: listed(tradingScope(item), risk, sharing),
    lines: [tradingScope({ symbol, period: '' }), listed(leverage, risk, sharing)],
    result: { label, ...read(item), note: record ? resultsNote(record) : '' },
    figures: [
      { label: 'rank_pages_metric_drawdown', value: formatDrawdown(maxDrawdown) },
      { label: 'rank_pages_metric_win_rate', value: toPercentText(winRate) },
      { label: 'rank_pages_metric_return_7d', ...gain(item.return7d) },
    ]
      .filter((figure) => figure.label !== label)
      .slice(0, 2),
  }
}
