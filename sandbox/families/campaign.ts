/*
 * Shows a campaign with the user's progress in it, and lets a user join. The only state kept here
 * is the time of joining; hours, fees and stages are worked out anew from the runs of the user's
 * strategies on each request. The scenario of the call's world steers the rest, from the
 * campaign's status to a demo user who joined long ago. Joining is held to the same refusals that
 * the campaign page reports, and both requests answer with the same standing.
 */
import { DEMO_ID } from '../accounts.ts'
import { notFound, Refusal, type Call, type Text } from '../call.ts'
import { CAMPAIGN } from '../data/activities.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY, HOUR } from '../market/series.ts'
import { get, post } from '../router.ts'
import { scenarioOf, type Scenario } from '../scenarios.ts'
import { namedLibraryStrategy } from '../strategies/listed.ts'
import { ownStrategies, type OwnStrategy } from '../strategies/own.ts'
import { libraryRow } from '../strategies/rows.ts'
import { connectedAccount, dayStart, earnedBy, wallTime } from '../strategies/wallet.ts'
import { round } from '../trading/figures.ts'
import { worldState } from '../world.ts'

/**
 * Stages are measured in running time, not calendar days: the first takes 120 hours, and the
 * second 240 more, so 360 in all.
 */
const STAGE_1_DAYS = 5
const STAGE_2_DAYS = 10
const FEE_PER_HOUR = 0.03
const FEE = 3

/** By user, the time of joining. */
const enrolments = worldState(() => new Map<string, number>())

/** A strategy that the demo user has run for weeks. */
const LONG_RUNNING = '2001'

/** Hours since the demo user joined, in scenarios with a user who has. */
const JOINED_BEFORE: Partial<Record<Scenario['campaign'], number>> = {
  reached: 130,
  achieved: 370,
  spent: 130,
  ended: 50,
}

/**
 * The long-running strategy counts as a listed one only in these scenarios. Its runs then add to
 * the progress of a demo user who has joined, or stand in the way of joining in the scenario
 * "ran".
 */
const strategiesOf = (call: Call) =>
  scenarioOf(call.world).campaign === 'ran' || joinedBefore(call)
    ? [LONG_RUNNING, ...CAMPAIGN.strategies]
    : CAMPAIGN.strategies

/**
 * Undefined for anyone but the demo user and for scenarios without an entry; joinedAt then looks
 * at the stored enrolments. The hours are chosen around the stages: 130 is past the first 120, and
 * 370 is past the full 360.
 */
const joinedBefore = (call: Call) =>
  call.visitor?.id === DEMO_ID ? JOINED_BEFORE[scenarioOf(call.world).campaign] : undefined

/** In the scenario "later", more than a day has passed since the last start. */
const timeOf = (call: Call) => nowSeconds() + (scenarioOf(call.world).campaign === 'later' ? 30 * HOUR : 0)

/**
 * The scenario's hours win over a stored enrolment. They are counted back from the present, so the
 * time of joining moves along with the clock.
 */
function joinedAt(call: Call): number | undefined {
  const hours = joinedBefore(call)
  if (hours !== undefined) return nowSeconds() - hours * HOUR
  return enrolments(call.world).get(call.visitor?.id ?? '')
}

/**
 * Strategies without a run are left out here, and runRow relies on that when it reads the first
 * run.
 */
const listedRuns = (call: Call, userId: string) =>
  ownStrategies(call.world, userId).filter(
    (it) => it.runs.length > 0 && strategiesOf(call).includes(it.templateId ?? ''),
  )

/** For how many hours strategies have run. Hours in which several ran count once. */
function hoursOf(strategies: OwnStrategy[], since: number, now: number): number {
  // Runs are cut off at the time of joining, and one that is still going lasts until now. The loop
  // below needs them sorted by start.
  const spans = strategies
    .flatMap((strategy) => strategy.runs)
    .map((run) => ({ from: Math.max(run.from, since), to: run.to ?? now }))
    .sort((a, b) => a.from - b.from)
  // Up to "counted", time has been added already. With runs from hour 0 to 4 and from 2 to 6, the
  // first adds 4 hours and the second only 6 - 4 = 2, which makes 6. A run inside an earlier one,
  // or one that ended before joining, would come out negative and adds 0.
  let [seconds, counted] = [0, since]
  for (const { from, to } of spans) {
    seconds += Math.max(0, to - Math.max(from, counted))
    counted = Math.max(counted, to)
  }
  return round(seconds / HOUR, 1)
}

/**
 * For example, 130 hours give 3.9.
 */
const feeOf = (hours: number) => round(hours * FEE_PER_HOUR)

function runRow(call: Call, strategy: OwnStrategy, since: number) {
  const now = timeOf(call)
  const hours = hoursOf([strategy], since, now)
  // A run that began before joining is shown as if it had started at the time of joining, in line
  // with the hours counted.
  const started = Math.max(strategy.runs[0].from, since)
  return {
    run_id: strategy.id,
    strategy_id: strategy.id,
    template_strategy_id: strategy.templateId,
    name: call.say(strategy.name),
    symbol: strategy.settings.symbol,
    timeframe: strategy.settings.timeframe,
    status: strategy.status === 'active' ? 'running' : 'stopped',
    started_at: wallTime(started),
    runtime_hours: hours,
    days_since_start: Math.floor((now - started) / DAY),
    fee_nominal: feeOf(hours),
    pnl: earnedBy(strategy, since),
  }
}

/** Why the user can't join: a code and its text. */
function refusalOf(call: Call): [code: string, text: Text] | null {
  // The order decides which reason is shown: the campaign's own state comes before anything about
  // the user. A visitor who isn't signed in passes after that, since there are no account or runs
  // to check, and so sees the campaign as open to join.
  const { campaign } = scenarioOf(call.world)
  if (campaign === 'ended') return ['ended', ['本期活动已结束', 'This campaign has ended']]
  if (campaign === 'spent') return ['campaign_pool_exhausted', ['本期预算已用完', 'The budget is used up']]
  if (!call.visitor) return null
  if (!connectedAccount(call)) {
    return ['no_weex_account', ['请先连接交易所账户', 'Connect an exchange account first']]
  }
  if (listedRuns(call, call.visitor.id).length === 0) return null
  return [
    'already_ran',
    ['你已启动过活动指定的策略，无法参与', 'You have started a listed strategy before, so you cannot join'],
  ]
}

function standing(call: Call) {
  const joined = joinedAt(call)
  if (!call.visitor || joined === undefined) {
    const [reason, text] = refusalOf(call) ?? ['', ['', '']]
    return {
      enrolled: false,
      can_enroll: reason === '',
      not_eligible_reason: reason,
      not_eligible_msg: call.say(text),
      runs: [],
    }
  }
  const own = listedRuns(call, call.visitor.id)
  const runs = own.map((strategy) => runRow(call, strategy, joined))
  // Taken over all strategies together instead of summed from the rows, because hours in which two
  // of them ran would count twice in a sum.
  const hours = hoursOf(own, joined, timeOf(call))
  // Zero or less during the first stage, when the hours in the stage are simply all hours. At 130
  // hours it is 10, and the page shows 10 for the second stage.
  const inSecond = hours - STAGE_1_DAYS * 24
  // Counts back from now: at 130 hours, the mark of 120 was reached 10 hours ago. The fee of 3 is
  // met at 100 hours already, so at the present rate the hours decide.
  const reached = (needed: number) =>
    hours >= needed && feeOf(hours) >= FEE ? wallTime(timeOf(call) - (hours - needed) * HOUR) : null
  // The streak is the running time in whole blocks of 24 hours: 130 hours make 5 days.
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
    runtime_hours_in_stage: inSecond > 0 ? round(inSecond) : hours,
    stage1_at: reached(STAGE_1_DAYS * 24),
    stage2_at: reached((STAGE_1_DAYS + STAGE_2_DAYS) * 24),
    frozen_days: 0,
    deadline_at: wallTime(joined + 30 * DAY),
    fee: { judged: feeOf(hours), pending: false },
    pnl: round(runs.reduce((sum, run) => sum + run.pnl, 0)),
    // A strategy that was stopped for good doesn't count a second time; a paused one continues.
    started_template_ids: own.filter((it) => it.status === 'stopped').map((it) => Number(it.templateId)),
    runs,
  }
}

/** A text together with its English version. */
const pair = (key: string, [zh, en]: Text) => ({ [key]: zh, [`${key}_en`]: en })

function current(call: Call) {
  const code = call.query.get('code')
  // Another campaign's code gives null, as does the scenario without a campaign. Without a code,
  // the one campaign is meant.
  if (code && code !== CAMPAIGN.code) return null
  const [name, name_en] = CAMPAIGN.name
  const { campaign } = scenarioOf(call.world)
  if (campaign === 'none') return null
  const isSpent = campaign === 'spent'
  const half = CAMPAIGN.pool / 2
  // Paid out so far, per stage. Each stage owns half of the pool, so paying both halves leaves
  // nothing remaining, which agrees with the exhausted flag.
  const paid = isSpent ? [half, half] : [4900, 2440]
  return {
    campaign: {
      code: CAMPAIGN.code,
      name,
      name_en,
      ...pair('description', CAMPAIGN.about),
      status: isSpent ? 'budget_exhausted' : campaign === 'ended' ? 'ended' : 'active',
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
        stage1_fee: String(FEE),
        stage1_amount: 10,
        stage2_extra_days: STAGE_2_DAYS,
        stage2_amount: 10,
        stage2_bonus_enabled: true,
        stage2_bonus_amount: 5,
        stage2_bonus_stage1_threshold: 60,
        max_freeze_days: 3,
      },
    },
    strategies: strategiesOf(call).flatMap((id) => {
      // An id that the library doesn't know is dropped from the list instead of failing the whole
      // request.
      const strategy = namedLibraryStrategy(call, id)
      if (!strategy) return []
      // Inside this callback, "name" is the strategy's and hides the campaign's name from above.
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
      paid_amount: paid[0] + paid[1],
      remaining: CAMPAIGN.pool - paid[0] - paid[1],
      stage1_pool: half,
      stage2_pool: half,
      stage1_remaining: half - paid[0],
      stage2_remaining: half - paid[1],
      exhausted: isSpent,
    },
    me: standing(call),
  }
}

function enroll(call: Call) {
  if (call.params.code !== CAMPAIGN.code) throw notFound(['活动不存在', 'There is no such campaign'])
  // Joining twice does no harm: the first time of joining stays, and the current standing is
  // returned. A refusal is thrown before anything is stored.
  if (joinedAt(call) === undefined) {
    const refusal = refusalOf(call)
    if (refusal) throw new Refusal(refusal[1])
    // Runs count from this moment on, since the standing cuts off everything before it.
    enrolments(call.world).set(call.user.id, nowSeconds())
  }
  return standing(call)
}

export const campaignCalls = [
  get('/api/v1/campaigns/current', 'optional', current),
  post('/api/v1/campaigns/{code}/enroll', 'required', enroll),
]
