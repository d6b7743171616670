import { fieldsOf } from '@/api/fields'
import { getToken } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { readStatusReply } from '@/strategy/record/fetchRunStatus'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { findStrategyRecord, readDescriptions } from '@/strategy/record/record'
import { normalizeRunStatus, readSaidRunStatus, type RunStatus } from '@/strategy/record/runStatus'
import { withRunStatus } from '@/strategy/record/strategyChanges'
import { testDays } from '@/strategy/settings/backtestDays'
import type { ExitSentence } from '@/strategy/settings/exitSentence'
import { knownSymbols, type OpenSymbolOption } from '@/strategy/settings/openSymbols'
import { readMartingaleSteps } from '@/strategy/settings/shownSettings'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, formatSignedMoneyText, onlyKnown, signTone, withUnit } from '@/ui/format'
import { readOptimization, type Optimization } from './optimization'
import { readPerformance, type Performance } from './performance'
import { readTradeDefaults } from './tradeDefaults'

/** A strategy for its own page: its card, and everything that only this page shows. */
export interface StrategyDetail {
  card: StrategyCard
  /** The status of the user's own run, "" without one; null if the service doesn't say. */
  run: RunStatus | null
  description: string
  tpSlMode: string
  /** When its figures were renewed, as a time or in the service's words. */
  updatedAt: unknown
  /** Null if the record doesn't say. */
  isFavorite: boolean | null
  /** The user runs it or has run it before. */
  isTried: boolean
  /** The total gain of all its users, in USDT. */
  userProfit: number | null
  defaults: Figure[]
  exits?: ExitSentence
  /** How a martingale adds to its positions; empty for any other strategy. */
  steps: Figure[]
  performance: Performance
  /** The period, the initial money and the differing settings behind its performance. */
  backtest: Figure[]
  optimization: Optimization | null
}

/** Undefined if the reply contains no strategy: then nothing may be started. */
export async function fetchStrategyDetail(id: string): Promise<StrategyDetail | undefined> {
  const [reply, pairs] = await Promise.all([fetchStrategy(id), knownSymbols()])
  const detail = readStrategyDetail(reply, id, pairs)
  if (!detail || detail.run !== null || !getToken()) return detail
  const status = await strategyApi.getStatus(id).catch(() => null)
  return withRun(detail, readStatusReply(status))
}

export const withRun = (detail: StrategyDetail, run: RunStatus | null): StrategyDetail => ({
  ...detail,
  run,
  card: run ? withRunStatus(detail.card, run) : { ...detail.card, userRunStatus: undefined },
})

export function readStrategyDetail(
  reply: unknown,
  id: string,
  pairs: readonly OpenSymbolOption[] = [],
): StrategyDetail | undefined {
  const row = findStrategyRecord(reply)
  if (!row) return undefined
  const field = fieldsOf(row)
  const card = normalizeStrategyCard(row)
  const metrics = field.record('metrics')
  const users = fieldsOf(field.record('usage')).number('copy_user_count')
  const { own, tested, exits } = readTradeDefaults(row, pairs)
  const run = readSaidRunStatus(row)
  return {
    run,
    card: {
      ...card,
      id: card.id || id,
      uses: users ?? card.uses,
      userRunStatus: run || undefined,
    },
    description: readDescriptions(row)[0] ?? '',
    // A range grid has limits of another kind.
    tpSlMode: card.isRangeGrid ? '' : field.line('tp_sl_mode'),
    updatedAt: fieldsOf(metrics).value('updated_at'),
    isFavorite: field.value('is_favorited') === undefined ? null : field.flag('is_favorited'),
    isTried: ['active', 'paused', 'stopped'].includes(normalizeRunStatus(field.value('user_run_status'))),
    userProfit: field.number('total_user_pnl'),
    defaults: own,
    exits,
    steps: readMartingaleSteps(row),
    performance: readPerformance(metrics, row),
    backtest: [...readBacktest(row), ...tested],
    optimization: readOptimization(row),
  }
}

function readBacktest(row: unknown): Figure[] {
  const config = fieldsOf(fieldsOf(row).record('backtest_config'))
  const [bars, capital] = [config.number('kline_count'), config.number('init_cash')]
  const days = testDays(row)
  const span = days
    ? $tr('strategy.detail.btcfg.days', { days })
    : bars && $tr('strategy.detail.btcfg.klineCount', { count: bars })
  return onlyKnown([
    { label: 'strategy.detail.btcfg.period', value: span || '--' },
    {
      label: 'strategy.detail.btcfg.initCash',
      value: withUnit(formatCount(capital || null), ' USDT'),
    },
  ])
}

/** The results of its users. */
export const liveFigures = ({ card, userProfit }: StrategyDetail): Figure[] =>
  onlyKnown([
    { label: 'strategy.detail.users', value: formatCount(card.uses) },
    {
      label: `${$tr('strategy.detail.totalUserPnl')} (USDT)`,
      value: formatSignedMoneyText(userProfit),
      tone: signTone(userProfit),
    },
  ])
