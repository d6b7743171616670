import { $tr } from '@/locale'
import { strategyRiskText } from '@/strategy/card/cardChips'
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
import { formatCount, signTone } from '@/ui/format'
import type { RankEntry } from './rankEntry'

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

const gain = (figure: RankingItem['return3d']): RankFigure => ({
  value: toSignedPercentText(figure),
  tone: signTone(parsePercentValue(figure)),
})

/** Its record says what the row leaves out: the icon, who has made the strategy, and the leverage of its test. */
export function readRankEntry(tab: RankTab, item: RankingItem, record: StrategyCard | null): RankEntry {
  const { id, rank, title, type, winRate, maxDrawdown, uses } = item
  const { label, read } = FIGURES[tab]
  return {
    id,
    rank,
    title,
    type,
    icon_light: item.icon_light || record?.icon_light,
    icon_dark: item.icon_dark || record?.icon_dark,
    uses,
    caption: [
      tradingScope(item),
      strategyRiskText(item),
      record && isUserSharedStrategy(record) && $tr('strategy.userShare.badge'),
    ]
      .filter(Boolean)
      .join(' · '),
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
