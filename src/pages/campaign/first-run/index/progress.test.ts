/*
 * Tests what the first-run page derives from a campaign: progress, deadline, eligibility, and the
 * states of runs and strategies. Each case passes raw service fields through readCampaign first,
 * so the defaults set there, such as stages of 120 and 240 hours, are part of what is expected.
 */
import { expect, test } from 'vitest'
import { readCampaign } from '@/activity/campaign'
import { readRuns, readStrategies } from './campaignStrategies'
import { countDown, deadlineOf } from './deadline'
import { readEligibility } from './eligibility'
import { daysOfStage, readProgress } from './progress'

/**
 * The second argument overrides fields of the campaign itself, such as its status or end.
 */
const campaignOf = (me: object, more: object = {}) =>
  readCampaign({ campaign: { code: 'first', status: 'active', ...more }, me })!

const joined = { enrolled: true, fee: { judged: '3.00' } }
/**
 * A time for stage 1 is what marks it as reached; the hours alone don't.
 */
const reached = { ...joined, stage1_at: '2025-01-06 10:00:00' }

// Expected are hours, target and hours left, then the states of both stages. At exactly 120 hours
// with stage 1 reached, the page still shows 120 of 120. With 130, the second stage counts: 10 of
// 240, which leaves 230.
test.each([
  ['just joined', { ...joined, runtime_hours: null }, [0, 120, 120], ['live', 'locked']],
  ['days where hours are missing', { ...joined, streak_days: 2 }, [48, 120, 72], ['live', 'locked']],
  [
    'hours of his own',
    { ...joined, stage1_runtime_hours: 36, runtime_hours: 6 },
    [6, 36, 30],
    ['live', 'locked'],
  ],
  ['at the end of stage 1', { ...reached, runtime_hours: 120 }, [120, 120, 0], ['done', 'live']],
  [
    'in stage 2',
    { ...reached, runtime_hours: 130, runtime_hours_in_stage: 10 },
    [10, 240, 230],
    ['done', 'live'],
  ],
  [
    'fees under review',
    { ...joined, status: 'fee_pending', runtime_hours: 120 },
    [120, 120, 0],
    ['pending', 'locked'],
  ],
  [
    'no money left for stage 2',
    { ...reached, status: 'pool_blocked', runtime_hours: 120 },
    [120, 120, 0],
    ['done', 'spent'],
  ],
])('%s', (_, me, [hours, target, left], states) => {
  const progress = readProgress(campaignOf(me))
  expect(progress).toMatchObject({ hours, target, left })
  expect(progress.stages.map((stage) => stage.state)).toEqual(states)
})

// With 30 of 120 hours, the first day is full and the second has 6 of 24, or 25%. A stage of 30
// hours has a last day of only 6, so 27 hours fill half of it. Hours beyond the target stop at
// 100.
test.each([
  [120, 30, [100, 25, 0, 0, 0]],
  [30, 27, [100, 50]],
  [36, 40, [100, 100]],
])('a stage of %i hours with %i done, day by day', (target, hours, days) =>
  expect(daysOfStage({ target, hours })).toEqual(days),
)

// The first two rows give the same time, because the added Z is ignored and both are read as
// Shanghai time. In the third, the user's own deadline comes before the campaign's, and in the
// last an end that isn't written as a date gives 0.
test.each([
  [{}, '2025-12-31 23:59:59', 1767196799000],
  [{}, '2025-12-31T23:59:59Z', 1767196799000],
  [{ deadline_at: '2025-12-31 23:59' }, '2026-02-01 00:00:00', 1767196740000],
  [{}, 1767196799000, 0],
])('the deadline of a user with %j in a campaign until %s', (me, end_at, time) => {
  expect(deadlineOf(campaignOf(me, { end_at })).time).toBe(time)
  // A campaign that is over has no deadline, whatever dates it carries.
  expect(deadlineOf(campaignOf(me, { end_at, status: 'disabled' })).time).toBe(0)
})

test('a countdown is urgent for three days, and ends', () => {
  const day = 86_400_000
  // One second more than three days isn't urgent yet; exactly three days is.
  expect(countDown(3 * day + 1000, 0)).toEqual({ days: 3, clock: '00:00:01', isUrgent: false })
  expect(countDown(3 * day, 0)?.isUrgent).toBe(true)
  expect(countDown(3_661_000, 0)?.clock).toBe('01:01:01')
  expect(countDown(5, 5)).toBeNull()
})

// The message from the service is used where there is one. An unknown code gets the general text
// and leaves no condition unmet.
test.each([
  [{}, true, '', []],
  [
    { can_enroll: false, not_eligible_reason: 'already_ran' },
    false,
    '本活动仅限未启动过',
    ['campaign_cond_first'],
  ],
  [
    { can_enroll: false, not_eligible_reason: 'too_old_account', not_eligible_msg: '账号太旧' },
    false,
    '账号太旧',
    ['campaign_cond_partner'],
  ],
  [{ can_enroll: false, not_eligible_reason: 'new' }, false, '当前不满足参与条件', []],
])('who may join, and why not: %j', (me, mayJoin, reason, missing) => {
  const campaign = campaignOf(me)
  const eligibility = readEligibility(campaign)
  expect([campaign.mayJoin, eligibility.reason]).toEqual([mayJoin, expect.stringContaining(reason)])
  expect(eligibility.conditions.filter((it) => !it.isMet).map((it) => it.label)).toEqual(missing)
})

test('a strategy runs when any of its runs does, whatever its id is written as', () => {
  // Runs 1 and 2 belong to the same strategy although one id is text and the other a number. Run 2
  // has no status and so counts as running.
  const runs = [
    { run_id: 1, template_strategy_id: '12', status: 'stopped' },
    { run_id: 2, template_strategy_id: 12 },
    { run_id: 3, template_strategy_id: 13, status: 'stopped' },
    { run_id: 4, template_strategy_id: 14, status: 'stopped' },
  ]
  const strategies = [12, '13', 14, 15].map((strategy_id) => ({ strategy_id, enabled: true }))
  // Only template 14 has ended, so its run stays "stopped" while the other stopped runs become
  // "paused".
  const me = { ...joined, runs, started_template_ids: ['14'] }
  const campaign = readCampaign({ campaign: { code: 'first' }, me, strategies })!
  expect(readStrategies(campaign).map((it) => it.state)).toEqual(['running', 'paused', 'ran', 'new'])
  expect(readRuns(campaign).map((it) => it.status)).toEqual(['paused', 'running', 'paused', 'stopped'])
})
