import { parsePercentValue } from '@/strategy/card/cardFigures'
import type { StrategyCard } from '@/strategy/record/card'
import { isOfficialStrategy } from '@/strategy/record/cardState'
import { readRatio } from '@/strategy/record/figure'

export type SortKey = 'comprehensive' | 'monthlyReturn' | 'winRate' | 'profitLossRatio' | 'trades' | 'uses'
export type SortOrder = 'asc' | 'desc'

/** "1:2.5" is 2.5. Without a ratio it is -1, which sorts below all others. */
export const parseRatio = (value: unknown): number => readRatio(value) ?? -1

const VALUES: Record<string, (card: StrategyCard) => number> = {
  monthlyReturn: (card) => parsePercentValue(card.monthlyReturn),
  winRate: (card) => parsePercentValue(card.winRate),
  profitLossRatio: (card) => parseRatio(card.profitLossRatio),
  trades: (card) => card.trades ?? 0,
  uses: (card) => card.uses ?? 0,
}

/** One number for how well a strategy does and how many people trust it. */
export const comprehensiveScore = ({ monthlyReturn, winRate, uses, trades }: StrategyCard) =>
  4 * parsePercentValue(monthlyReturn) +
  2 * parsePercentValue(winRate) +
  0.02 * (uses ?? 0) +
  0.01 * (trades ?? 0)

/** For `sort`. An unknown key sorts by the score, the best first. */
export function compareStrategyItems(
  a: StrategyCard,
  b: StrategyCard,
  key: string,
  order: SortOrder,
): number {
  const by = (name: string) => VALUES[name]!(a) - VALUES[name]!(b)
  const turn = order === 'asc' ? 1 : -1
  if (key === 'comprehensive') return turn * (by('monthlyReturn') || by('uses'))
  return key in VALUES ? turn * by(key) : comprehensiveScore(b) - comprehensiveScore(a)
}

/** By their score, the platform's strategies stand before all others. */
export function sortStrategies(
  cards: readonly StrategyCard[],
  key: SortKey,
  order: SortOrder,
): StrategyCard[] {
  const rank = (card: StrategyCard) => Number(key === 'comprehensive' && isOfficialStrategy(card))
  return [...cards].sort((a, b) => rank(b) - rank(a) || compareStrategyItems(a, b, key, order))
}
