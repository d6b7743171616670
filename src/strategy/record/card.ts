import { resolveAssetUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { compactBody, firstDefined, isPlainObject, unwrapData, unwrapList } from '@/api/reply'
import { splitTags } from '@/api/texts'
import { $tr } from '@/locale'
import { formatServiceTime } from '@/platform/days'
import { readDescription } from './description'
import { readFigure, readRatio, type CardFigure } from './figure'
import { normalizeLabels, type StrategyLabel } from './label'
import { rangeGridLeverage, rangeGridSymbols } from './rangeGrid'
import { readRiskLevel, type RiskLevel } from './risk'
import { normalizeRunStatus, runStatusText, type RunStatus } from './runStatus'
import type { StrategyKind } from './strategyKind'

/**
 * A strategy for lists, headers and summaries. Its figures are numbers, or null if unknown; `cardFigures.ts` formats
 * them. Its texts are in the current language, so a computed card follows a change of language.
 */
export interface StrategyCard {
  id: string
  title: string
  /** The service's tags. */
  tags: string[]
  labels: StrategyLabel[]
  /** The pane for which the card was read. */
  category?: string
  type: StrategyType
  runtime: Record<string, unknown> & { status: RunStatus; status_label: string }
  /** In percent, like all returns, rates and drawdowns here. */
  monthlyReturn: CardFigure
  /** Its figures are the AI's expectations, not results. */
  isEstimate?: true
  annualized: CardFigure
  winRate: CardFigure
  /** In minutes. */
  holdingTime: CardFigure
  profitLossRatio: number | null
  riskLevel: RiskLevel
  shortRatio: CardFigure
  maxDrawdown: CardFigure
  return24h: CardFigure
  return3d: CardFigure
  return7d: CardFigure
  trades: number | null
  uses: number | null
  description: string
  created_at: string
  updated_at: string
  lastTradeAt: string
  symbol: string
  period: string
  /** Such as 10x. */
  leverage: string
  /** The leverage behind its results; "" if they don't come from a test. */
  testedLeverage: string
  isRangeGrid: boolean
  /** Only set if the card was read from a full record. The rows of lists may not say. */
  kind?: StrategyKind
  rangeSymbols: string[]
  totalRealizedPnl: number | null
  todayPnl: number | null
  totalTradeCount: number | null
  winTradeCount: number | null
  source?: string
  icon_light?: string
  icon_dark?: string
  isAiRecommended?: true
  aiRecommendSource?: 'system' | 'ai_generated'
  aiRecommendReason?: string
  /** The user who has created it. */
  ownerId?: string
  marketplaceAccess?: string
  marketplaceStatus?: string
  manualRecommendationUntil?: string
  /** The strategy of the library that it copies. */
  templateId?: string
  forkedFrom?: ForkSource
  userRunStatus?: RunStatus
  /** The record that it was read from, which has more settings than a card shows. */
  row?: object
  /** Only set for a strategy that the AI has made up for the user and that isn't saved yet. */
  _syntheticDraft?: DraftState
}

/** What has become of a draft by the AI. */
export interface DraftState {
  /** The recommendation that it comes from. */
  aiCacheKey?: string
  /** The strategy that was made from it. */
  usedStrategyId?: string
  runStatus?: RunStatus
}

export interface ForkSource {
  strategy_id: string
  author_user_id: unknown
  author_name: string
  marketplace_access: string
  marketplace_status: string
}

const STRATEGY_TYPES = ['all', 'momentum', 'mean', 'reverse', 'trend', 'breakout', 'grid'] as const
export type StrategyType = (typeof STRATEGY_TYPES)[number]

/** Words in names and descriptions that show the type. The first match counts. */
const TYPE_WORDS: [StrategyType, RegExp][] = [
  ['grid', /网格|grid/],
  ['momentum', /动量|momentum|mtm/],
  ['mean', /均值|回归|mean/],
  ['reverse', /逆势|反转|reverse/],
  ['trend', /趋势|trend/],
  ['breakout', /突破|breakout/],
]

export function normalizeStrategyCard(reply: unknown, category?: string): StrategyCard {
  const row = unwrapData(reply)
  const field = fieldsOf(row)
  const metrics = fieldsOf(field.record('metrics'))
  const live = fieldsOf(field.record('live_stats'))
  // Figures are under `metrics` or at the top level; those under `metrics` are newer.
  const valueOf = (...names: string[]) => firstDefined(metrics.value(...names), field.value(...names))
  const figure = (...names: string[]) => readFigure(valueOf(...names))
  const optional = (...names: string[]) => field.line(...names) || undefined

  const tags = splitTags(field.value('tags', 'tag_list', 'tag'))
  const holdingTime = readFigure(field.value('holding_time', 'avg_holding_time'))
  const rangeSymbols = rangeGridSymbols(field.value('martingale_config'))
  const isAiRecommended = field.flag('ai_recommended') || undefined
  const createdAt = field.value('created_at')

  return {
    id: field.id('id', 'strategy_id', 'template_id'),
    title: $tr(field.line('title', 'name', 'strategy_name') || 'api_adapters_api_text12'),
    tags,
    labels: normalizeLabels(field.list('labels', 'strategy_labels', 'label_list')),
    category,
    type: inferStrategyType(row, tags),
    runtime: readRuntime(row),
    monthlyReturn: figure('monthly_return', 'return_rate'),
    annualized: figure('annualized_return', 'annual_return'),
    winRate: figure('win_rate'),
    // This stays a text, because the service doesn't say which unit it uses.
    holdingTime: holdingTime ? String(holdingTime) : figure('avg_hold_minutes'),
    profitLossRatio: readRatio(valueOf('profit_factor', 'profit_loss_ratio', 'pnl_ratio')),
    riskLevel: readRiskLevel(row),
    shortRatio: figure('short_ratio'),
    maxDrawdown: figure('max_drawdown'),
    return24h: figure('return_24h'),
    return3d: figure('return_3d'),
    return7d: figure('return_7d'),
    trades:
      field.number('trades', 'trade_count') ?? metrics.number('total_trades') ?? field.number('total_trades'),
    uses: field.number('uses', 'use_count', 'used_count', 'user_count'),
    description: readDescription(field.line('description', 'desc', 'summary', 'brief')),
    created_at: formatServiceTime(createdAt),
    updated_at: formatServiceTime(field.value('updated_at') ?? createdAt),
    lastTradeAt: formatServiceTime(field.value('last_trade_at')),
    symbol: rangeSymbols.join(' · ') || field.line('symbol', 'coin', 'base_symbol').toUpperCase(),
    period: field.line('timeframe', 'period', 'interval'),
    leverage: readLeverage(row),
    testedLeverage: readTestedLeverage(row),
    isRangeGrid: rangeSymbols.length > 0,
    rangeSymbols,
    totalRealizedPnl: field.number('total_realized_pnl'),
    todayPnl: field.number('today_pnl') ?? fieldsOf(field.record('runtime')).number('today_pnl'),
    totalTradeCount: field.number('total_trade_count') ?? live.number('total_trades'),
    winTradeCount: field.number('win_trade_count') ?? live.number('win_trades'),
    source: optional('source')?.toLowerCase(),
    icon_light: resolveAssetUrl(field.line('icon_light')) || undefined,
    icon_dark: resolveAssetUrl(field.line('icon_dark')) || undefined,
    isAiRecommended,
    aiRecommendSource:
      isAiRecommended &&
      (/^(ai|ai_generated|generated)$/i.test(field.line('ai_recommend_source', 'recommend_source'))
        ? 'ai_generated'
        : 'system'),
    aiRecommendReason: optional('ai_recommend_reason'),
    ownerId: optional('user_id') ?? (fieldsOf(field.record('author')).id('user_id', 'id') || undefined),
    marketplaceAccess: optional('marketplace_access'),
    marketplaceStatus: optional('marketplace_status'),
    manualRecommendationUntil: optional('manual_recommendation_until'),
    templateId: field.id('template_id') || undefined,
    forkedFrom: readForkSource(field.value('forked_from')),
    userRunStatus: normalizeRunStatus(field.value('user_run_status')) || undefined,
    row: isPlainObject(row) ? row : undefined,
  }
}

export const normalizeStrategyCards = (reply: unknown, category?: string): StrategyCard[] =>
  unwrapList(reply)
    .filter(isPlainObject)
    .map((row) => normalizeStrategyCard(row, category))

function readLeverage(row: unknown): string {
  const field = fieldsOf(row)
  const leverage =
    rangeGridLeverage(field.value('martingale_config')) || field.line('leverage', 'leverage_rate')
  return leverage && leverage.replace(/x?$/i, 'x')
}

/** A test has the strategy's own settings, except for those that it names. */
function readTestedLeverage(row: unknown): string {
  const test = fieldsOf(row).record('backtest_config')
  return Object.keys(test).length ? readLeverage({ ...(row as object), ...compactBody(test) }) : ''
}

function readRuntime(row: unknown): StrategyCard['runtime'] {
  const field = fieldsOf(row)
  const runtime = field.record('runtime')
  const status = normalizeRunStatus(
    firstDefined(runtime.status, field.value('status', 'strategy_status'), runtime.status_label),
  )
  return { ...runtime, status, status_label: runStatusText(status, runtime.status_label) }
}

function readForkSource(value: unknown): ForkSource | undefined {
  if (!isPlainObject(value)) return undefined
  const field = fieldsOf(value)
  return {
    strategy_id: field.id('strategy_id'),
    author_user_id: field.value('author_user_id') ?? null,
    author_name: field.text('author_name'),
    marketplace_access: field.text('marketplace_access'),
    marketplace_status: field.text('marketplace_status'),
  }
}

/** The service's type or, if there is none, a guess from tags, name and description. */
export function inferStrategyType(row: unknown, tags: string[]): StrategyType {
  const field = fieldsOf(row)
  const type = field.line('type', 'strategy_type').toLowerCase()
  const known = STRATEGY_TYPES.find((name) => name === type)
  if (known) return known
  const words = [...tags, field.text('name'), field.text('description')].join(' ').toLowerCase()
  return TYPE_WORDS.find(([, pattern]) => pattern.test(words))?.[0] ?? 'momentum'
}
