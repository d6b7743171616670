import { notFound, Refusal, type Call, type Text } from '../call.ts'
import { CAMPAIGN } from '../data/activities.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY, HOUR } from '../market/series.ts'
import { get, post } from '../router.ts'
import { findLibraryStrategy } from '../strategies/library.ts'
import { ownStrategies, type OwnStrategy } from '../strategies/own.ts'
import { libraryRow } from '../strategies/rows.ts'
import { connectedAccount, dayStart, wallTime } from '../strategies/wallet.ts'
import { worldState } from '../world.ts'

const STAGE_1_DAYS = 5
const STAGE_2_DAYS = 10

/** By user, when he joined. */
const enrolments = worldState(() => new Map<string, number>())

function runRow(call: Call, strategy: OwnStrategy, since: number) {
  const now = nowSeconds()
  const seconds = strategy.runs.reduce(
    (sum, run) => sum + Math.max(0, (run.to ?? now) - Math.max(run.from, since)),
    0,
  )
  return {
    run_id: strategy.id,
    strategy_id: strategy.id,
    template_strategy_id: strategy.templateId,
    name: call.say(strategy.name),
    symbol: strategy.settings.symbol,
    timeframe: strategy.settings.timeframe,
    status: strategy.status === 'active' ? 'running' : 'stopped',
    started_at: wallTime(strategy.runs[0].from),
    runtime_hours: Math.round((seconds / HOUR) * 10) / 10,
    days_since_start: Math.floor((now - strategy.runs[0].from) / DAY),
    fee_nominal: 0.4,
  }
}

function standing(call: Call) {
  if (!call.visitor) return { enrolled: false, can_enroll: true, runs: [] }
  const joined = enrolments(call.world).get(call.visitor.id)
  if (joined === undefined) {
    const connected = Boolean(connectedAccount(call))
    return {
      enrolled: false,
      can_enroll: connected,
      not_eligible_reason: connected ? '' : 'no_weex_account',
      not_eligible_msg: connected
        ? ''
        : call.say(['请先连接交易所账户', 'Connect an exchange account first']),
      runs: [],
    }
  }
  const runs = ownStrategies(call.world, call.visitor.id)
    .filter((it) => it.runs.length && CAMPAIGN.strategies.includes(it.templateId ?? ''))
    .map((strategy) => runRow(call, strategy, joined))
  const hours = Math.max(0, ...runs.map((run) => run.runtime_hours))
  return {
    enrolled: true,
    can_enroll: false,
    status: 'running',
    streak_days: Math.floor(hours / 24),
    stage1_days: STAGE_1_DAYS,
    stage2_extra_days: STAGE_2_DAYS,
    stage1_runtime_hours: STAGE_1_DAYS * 24,
    stage2_runtime_hours: STAGE_2_DAYS * 24,
    runtime_hours: hours,
    runtime_hours_in_stage: hours,
    stage1_at: null,
    stage2_at: null,
    frozen_days: 0,
    deadline_at: wallTime(joined + 30 * DAY),
    fee: { judged: 0.8, pending: false },
    started_template_ids: runs.map((run) => Number(run.template_strategy_id)),
    runs,
  }
}

/** A text with its English twin beside it. */
const pair = (key: string, [zh, en]: Text) => ({ [key]: zh, [`${key}_en`]: en })

function current(call: Call) {
  const code = call.query.get('code')
  if (code && code !== CAMPAIGN.code) return null
  const [name, name_en] = CAMPAIGN.name
  const paid = 7340
  return {
    campaign: {
      code: CAMPAIGN.code,
      name,
      name_en,
      ...pair('description', CAMPAIGN.about),
      status: 'active',
      enabled: true,
      end_at: wallTime(dayStart(nowSeconds()) + CAMPAIGN.days * DAY),
      copy: {
        ...pair('popup_title', CAMPAIGN.popupTitle),
        ...pair('popup_body', CAMPAIGN.popupBody),
        ...pair('entry_title', CAMPAIGN.entryTitle),
        ...pair('page_title', CAMPAIGN.name),
        ...pair('subtitle', CAMPAIGN.about),
        rules: CAMPAIGN.rules.map((rule) => call.say(rule)),
      },
      rule: {
        stage1_days: STAGE_1_DAYS,
        stage1_fee: '3',
        stage1_amount: 10,
        stage2_extra_days: STAGE_2_DAYS,
        stage2_amount: 10,
        stage2_bonus_enabled: true,
        stage2_bonus_amount: 5,
        stage2_bonus_stage1_threshold: 60,
        max_freeze_days: 3,
      },
    },
    strategies: CAMPAIGN.strategies.flatMap((id) => {
      const strategy = findLibraryStrategy(id)
      if (!strategy) return []
      const { symbol, timeframe, leverage, icon_light, icon_dark, engine, name } = libraryRow(call, strategy)
      return {
        strategy_id: Number(id),
        name,
        name_en: strategy.name[1],
        description_en: strategy.about[1],
        symbol,
        timeframe,
        leverage,
        icon_light,
        icon_dark,
        engine,
        enabled: true,
        exists: true,
        is_listed: true,
        compile_status: 'success',
        martingale_config: null,
      }
    }),
    pool: {
      total_pool: CAMPAIGN.pool,
      paid_amount: paid,
      remaining: CAMPAIGN.pool - paid,
      stage1_pool: CAMPAIGN.pool / 2,
      stage2_pool: CAMPAIGN.pool / 2,
      stage1_remaining: CAMPAIGN.pool / 2 - 4900,
      stage2_remaining: CAMPAIGN.pool / 2 - 2440,
      exhausted: false,
    },
    me: standing(call),
  }
}

function enroll(call: Call) {
  if (call.params.code !== CAMPAIGN.code) throw notFound(['活动不存在', 'There is no such campaign'])
  if (!connectedAccount(call)) throw new Refusal(['请先连接交易所账户', 'Connect an exchange account first'])
  const all = enrolments(call.world)
  if (!all.has(call.user.id)) all.set(call.user.id, nowSeconds())
  return standing(call)
}

export const campaignCalls = [
  get('/api/v1/campaigns/current', 'optional', current),
  post('/api/v1/campaigns/{code}/enroll', 'required', enroll),
]
