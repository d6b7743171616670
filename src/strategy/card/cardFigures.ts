import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import type { StrategyCard } from '@/strategy/record/card'
import { readFigure, readRatio, sizeOfFigure, type CardFigure } from '@/strategy/record/figure'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, formatPercent, formatSignedPercent, formatTrimmedNumber, signTone } from '@/ui/format'

/** 12.5 becomes "12.50%". A text from the service stays as it is, except that a missing percent sign is added. */
export function toPercentText(value: unknown, fallback = '--'): string {
  const text = typeof value === 'string' ? value.trim() : formatPercent(value)
  if (/^-{0,2}$/.test(text)) return fallback
  return text.includes('%') ? text : `${text}%`
}

/** A gain with its sign: 12.5 is "+12.50%". */
export const toSignedPercentText = (figure: CardFigure) =>
  typeof figure === 'string' ? toPercentText(figure) : formatSignedPercent(figure)

/** "2.66%": without a sign, which only some of the service's drawdowns have. */
export const formatDrawdown = (value: unknown) => toPercentText(sizeOfFigure(readFigure(value)))

export const formatWinRate = ({ winRate, fallback }: { winRate: unknown; fallback?: string }) =>
  toPercentText(winRate, fallback)

export const formatProfitLossRatio = (value: unknown) => formatTrimmedNumber(readRatio(value))

/** 53 minutes are "53m", and 1500 are "1d 1h 0m". */
export function formatHoldingTime(time: CardFigure): string {
  if (typeof time !== 'number') return time ?? '--'
  if (time <= 0) return $tr('api_adapters_api_text8')
  const all = Math.max(1, Math.round(time))
  const [days, hours, minutes] = [Math.floor(all / 1440), Math.floor((all % 1440) / 60), all % 60]
  if (days) return $tr('api_adapters_api_text9', { days, hours, minutes })
  return hours ? $tr('holding_time_hours', { hours, minutes }) : $tr('holding_time_minutes', { minutes })
}

/** "APR 12.50%". */
export const formatAnnualized = (figure: CardFigure) =>
  $tr('api_adapters_api_text14', { annualizedText: toPercentText(figure) })

/** The value of a figure for comparing strategies; 0 if it is unknown. */
export function parsePercentValue(value: unknown): number {
  const figure = readFigure(value)
  return typeof figure === 'number' ? figure : 0
}

const LABELS = {
  return24h: 'rank_pages_metric_return_24h',
  return3d: 'rank_pages_metric_return_3d',
  return7d: 'strategy_star_pages_metric_7d',
  monthlyReturn: 'index_index_pages_text4',
  winRate: 'index_index_pages_text5',
  holdingTime: 'index_index_pages_text26',
  profitLossRatio: 'index_index_pages_text27',
  maxDrawdown: 'index_index_pages_text29',
  shortRatio: 'index_index_pages_text28',
  trades: 'strategy_detail_pages_text130',
  uses: 'strategy_star_pages_metric_uses',
} as const
type FigureName = keyof typeof LABELS

/** All others are gains in percent. */
const FORMATS: Partial<Record<FigureName, (figure: CardFigure) => string>> = {
  winRate: toPercentText,
  maxDrawdown: formatDrawdown,
  holdingTime: formatHoldingTime,
  shortRatio: toPercentText,
  profitLossRatio: formatTrimmedNumber,
  trades: formatCount,
  uses: formatCount,
}

/** A card's figures by name, without unknown ones. */
export const buildCardFigures = (card: StrategyCard, names: FigureName[]): Figure[] =>
  names
    .filter((name) => card[name] !== null && (name !== 'uses' || card.uses !== 0))
    .map((name) => ({
      label: LABELS[name],
      value: (FORMATS[name] ?? toSignedPercentText)(card[name]),
      tone: name === 'maxDrawdown' ? 'down' : FORMATS[name] ? undefined : signTone(card[name]),
    }))

/** The big figure of a card. */
export const monthlyResult = (card: StrategyCard): Figure => ({
  label: LABELS.monthlyReturn,
  value: toSignedPercentText(card.monthlyReturn),
  tone: signTone(card.monthlyReturn),
  note: resultsNote(card),
})

/** Where a strategy's figures come from, at either exchange; "" if the service doesn't say. */
export function resultsNote({
  isEstimate,
  testedLeverage: leverage,
}: Pick<StrategyCard, 'isEstimate' | 'testedLeverage'>): string {
  if (isEstimate) return $tr('strategy_results_estimated')
  return leverage && $tr('strategy_results_tested', { leverage })
}

/** What speaks against a leverage, such as "20", that is higher than in the test; "" if it isn't. */
export const higherLeverageNote = (leverage: string, tested: string) =>
  Number.parseFloat(leverage) > Number.parseFloat(tested)
    ? $tr('strategy_tested_lower', { leverage: tested })
    : ''

/** "BTC/USDT · 15m · 10x", as far as it is known. */
export const tradingScope = ({
  symbol,
  period,
  leverage = '',
}: Pick<StrategyCard, 'symbol' | 'period'> & Partial<Pick<StrategyCard, 'leverage'>>) =>
  [pairText(symbol), period, leverage].filter(Boolean).join(' · ')
