import { markBeforeFees } from '@/account/records/tradeResult'
import { toPercentText, toSignedPercentText } from '@/strategy/card/cardFigures'
import type { CardFigure } from '@/strategy/record/figure'
import { formatCount, formatSignedMoneyText, onlyKnown, signTone, withUnit } from '@/ui/format'

/** A figure on a poster: one is large with a label, one has no label, and the others stand below. */
export interface PosterFigure {
  place: 'main' | 'second' | 'more'
  label: string
  value: string
  tone?: 'up' | 'down'
}

/** Everything that a strategy can show of itself; null is unknown. */
export interface ShareFigures {
  winRate: CardFigure
  /** In USDT. */
  realized: number | null
  /** `realized` is known to be without fees. */
  beforeFees?: boolean
  totalReturn: CardFigure
  return7d: CardFigure
  trades: number | null
}

/** The figures for a strategy's poster, each from the first source that has it. Unknown figures are left out. */
export function strategyPosterFigures(...sources: (Partial<ShareFigures> | undefined)[]): PosterFigure[] {
  const sourceOf = (name: keyof ShareFigures) => sources.find((source) => (source?.[name] ?? null) !== null)
  const known = <Name extends keyof ShareFigures>(name: Name) => sourceOf(name)?.[name] ?? null
  const [realized, totalReturn, return7d] = [known('realized'), known('totalReturn'), known('return7d')]
  const figures: PosterFigure[] = [
    { place: 'main', label: 'strategy.performance.summary.winRate', value: toPercentText(known('winRate')) },
    {
      place: 'second',
      label: markBeforeFees('strategy.performance.pnl.realized', sourceOf('realized')?.beforeFees ?? false),
      value: withUnit(formatSignedMoneyText(realized), ' USDT'),
      tone: signTone(realized),
    },
    {
      place: 'more',
      label: 'strategy.performance.summary.totalReturn',
      value: toSignedPercentText(totalReturn),
      tone: signTone(totalReturn),
    },
    {
      place: 'more',
      label: 'strategy.performance.summary.return7d',
      value: toSignedPercentText(return7d),
      tone: signTone(return7d),
    },
    { place: 'more', label: 'strategy.performance.summary.trades', value: formatCount(known('trades')) },
  ]
  return onlyKnown(figures)
}
