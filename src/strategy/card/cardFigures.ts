import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount } from '@/ui/format'
import type { StrategyCard } from './card'

const LABELS = {
  return7d: 'strategy_star_pages_metric_7d',
  monthlyReturn: 'index_index_pages_text4',
  winRate: 'index_index_pages_text5',
  holdingTime: 'index_index_pages_text26',
  profitLossRatio: 'index_index_pages_text27',
  maxDrawdown: 'index_index_pages_text29',
  uses: 'strategy_star_pages_metric_uses',
} as const
type FigureName = keyof typeof LABELS

export const parsePercentValue = (text: string) => readNumber(text.replace('%', '').trim()) ?? 0

/** Green for a gain, red for a loss. */
export function signTone(text: string): 'up' | 'down' | undefined {
  const value = parsePercentValue(text)
  if (value === 0) return undefined
  return value > 0 ? 'up' : 'down'
}

/** A gain with its sign: "12.5%" is "+12.5%". */
export const signedText = (text: string) => (signTone(text) === 'up' ? `+${text.replace(/^\+/, '')}` : text)

/** The figures of a card by name, without those that it doesn't have. */
export const buildCardFigures = (card: StrategyCard, names: FigureName[]): Figure[] =>
  names.flatMap((name) => {
    const value = name === 'uses' ? card.uses > 0 && formatCount(card.uses) : card[name].trim()
    return value && value !== '--' ? [{ label: LABELS[name], value, tone: toneOf(name, value) }] : []
  })

function toneOf(name: FigureName, value: string): Figure['tone'] {
  if (name === 'maxDrawdown') return 'down'
  return name === 'return7d' || name === 'monthlyReturn' ? signTone(value) : undefined
}

export const buildStarMetrics = (card: StrategyCard) =>
  buildCardFigures(card, ['return7d', 'monthlyReturn', 'winRate', 'maxDrawdown', 'uses'])

export const buildRecommendMetrics = (card: StrategyCard) =>
  buildCardFigures(card, ['monthlyReturn', 'winRate', 'maxDrawdown', 'profitLossRatio'])

export const buildStarFacts = ({ trades }: StrategyCard): Figure[] =>
  trades > 0
    ? [
        {
          label: 'strategy_star_pages_fact_trades',
          value: $tr('strategy_star_pages_times', { count: formatCount(trades) }),
        },
      ]
    : []

/** What a strategy trades, and how much it has. */
export function buildRecommendFootnote({ trades, symbol, period }: StrategyCard): string {
  const count = trades > 0 && $tr('累计交易 {count} 次', { count: formatCount(trades) })
  return [count, symbol, period].filter(Boolean).slice(0, 2).join(' · ')
}
