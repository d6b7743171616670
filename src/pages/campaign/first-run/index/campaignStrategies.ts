/*
 * Turns the campaign's raw rows into the runs and strategies that the page shows. readStrategies
 * builds on readRuns: it matches runs to strategies by template id and derives one state for each
 * strategy from them. Both also look at the list of ended templates, which tells a run that has
 * ended from one that is only paused.
 */
import type { Campaign } from '@/activity/campaign'
import { resolveAssetUrl } from '@/api/assets'
import { fieldsOf } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { daysToHours, readHours } from './progress'

export interface CampaignRun {
  id: string
  strategyId: string
  title: string
  /** What it trades. */
  caption: string
  status: string
  isRunning: boolean
  startedAt: string
  /**
   * From the service's hours, where null counts as 0. If they are missing, days since the start
   * are used, so 2 days give 48.
   */
  hours: number
  fee: string
  pnl: string
}

/**
 * The first that applies wins, in this order: delisted, running, ran, paused, new. A strategy with
 * one paused and one running run is therefore "running", and a delisted one is "delisted" even
 * while it runs.
 */
type StrategyState = 'delisted' | 'running' | 'ran' | 'paused' | 'new'

/** A strategy whose running time counts. */
export interface CampaignStrategy {
  id: string
  title: string
  note: string
  symbol: string
  period: string
  leverage: string
  isRisky: boolean
  icon_light: string
  icon_dark: string
  /** It still has a page. */
  exists: boolean
  state: StrategyState
  /** The service can start it. */
  isReady: boolean
}

/**
 * Leverage from this value on is marked as risky, so 50 is and 49 isn't. Text that is no number
 * never is.
 */
const RISKY_LEVERAGE = 50

/** Templates of strategies that can't go on. */
const endedTemplates = ({ me }: Campaign) => me.list('started_template_ids').map(String)

export function readRuns(campaign: Campaign): CampaignRun[] {
  const ended = endedTemplates(campaign)
  return campaign.me
    .list('runs')
    .filter(isPlainObject)
    .map((row) => {
      const field = fieldsOf(row)
      const strategyId = field.id('template_strategy_id')
      // A run without a status counts as running.
      const said = field.line('status') || 'running'
      // The service calls both "stopped".
      const status = said === 'stopped' && !ended.includes(strategyId) ? 'paused' : said
      // Without a run id the strategy's id stands in, so two such runs of one strategy would share
      // an id.
      return {
        id: field.id('run_id') || strategyId,
        strategyId,
        title: field.line('name') || `#${strategyId}`,
        caption: [field.line('symbol'), field.line('timeframe')].filter(Boolean).join(' '),
        status,
        isRunning: status === 'running',
        startedAt: field.line('started_at'),
        hours: readHours(row, 'runtime_hours') ?? daysToHours(field.number('days_since_start')),
        fee: field.line('fee_nominal') || '0',
        pnl: field.line('pnl') || '0',
      }
    })
}

export function readStrategies(campaign: Campaign): CampaignStrategy[] {
  const runs = readRuns(campaign)
  const ended = endedTemplates(campaign)
  return campaign.details.strategies.map((row) => {
    const field = fieldsOf(row)
    const id = field.id('strategy_id')
    const own = runs.filter((run) => run.strategyId === id)
    const leverage = field.line('leverage')
    // Only an explicit false counts; a row that doesn't mention it is taken to exist.
    const exists = field.value('exists') !== false
    return {
      id,
      title: field.line('name') || `#${id}`,
      note: field.line('note'),
      symbol: field.line('symbol'),
      period: field.line('timeframe'),
      leverage: leverage && `${leverage}x`,
      isRisky: Number(leverage) >= RISKY_LEVERAGE,
      icon_light: resolveAssetUrl(field.line('icon_light')),
      icon_dark: resolveAssetUrl(field.line('icon_dark')),
      exists,
      state:
        field.value('is_listed') === false
          ? 'delisted'
          : own.some((run) => run.isRunning)
            ? 'running'
            : ended.includes(id)
              ? 'ran'
              : own.length > 0
                ? 'paused'
                : 'new',
      isReady: exists && field.flag('enabled') && ['', 'success'].includes(field.line('compile_status')),
    }
  })
}

/** Whether the user hasn't run any of the campaign's strategies yet. */
export const hasStartedNone = ({ me }: Campaign) =>
  me.list('runs').length + me.list('started_template_ids').length === 0 &&
  !((me.number('streak_days') ?? 0) > 0)
