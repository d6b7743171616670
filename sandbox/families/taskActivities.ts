/*
 * Works out the caller's progress and rewards in task activities afresh on each call and stores
 * nothing itself. `standing` measures each task through the function that MET holds for its key,
 * caps the count at the task's conditions, and derives passed tasks, grants and totals from that.
 * `mine` returns whole standings, while `taskProgress` cuts one down to progress and grants. A
 * task whose key has no entry in MET would make `standing` throw, so a new key needs one.
 */
import { notFound, type Call } from '../call.ts'
import { TASK_ACTIVITIES, type Task, type TaskActivity } from '../data/taskActivities.ts'
import { friendsOf } from '../invitations.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { get } from '../router.ts'
import { ownStrategies } from '../strategies/own.ts'
import { allTrades, connectedAccount, dayName, dayStart, wallTime } from '../strategies/wallet.ts'
import { isSurveyDone } from '../surveys.ts'

/** The longest run of any of the caller's strategies, in whole days. */
function longestRun(call: Call): number {
  const now = nowSeconds()
  const runs = ownStrategies(call.world, call.user.id).flatMap((strategy) => strategy.runs)
  // Runs aren't added up: 2.9 and 1.5 days give 2, not 4. A run without an end counts up to now,
  // and the 0 covers a caller without runs, for whom the maximum would be -Infinity.
  return Math.max(0, ...runs.map((run) => Math.floor(((run.to ?? now) - run.from) / DAY)))
}

/**
 * Yes-or-no tasks count as 0 or 1. Both day tasks share one measure, and only their number of
 * conditions sets them apart.
 */
const MET: Record<string, (call: Call) => number> = {
  survey: (call) => Number(isSurveyDone(call.world, call.user.id)),
  connect: (call) => Number(Boolean(connectedAccount(call))),
  'three-days': longestRun,
  'sixty-days': longestRun,
  'first-trade': (call) => allTrades(call).filter((trade) => !trade.open).length,
  invite: (call) => friendsOf(call).valid,
}

/** A task activity with the caller's progress. */
function standing(call: Call, activity: TaskActivity) {
  // A measure of 5 for a task with 3 conditions gives 3. Without the cap, the tests for equality
  // below would miss such a task and its percentage would exceed 100.
  const tasks = activity.groups
    .flatMap((group) => group.tasks)
    .map((task) => ({ ...task, done: Math.min(task.conditions, MET[task.key]!(call)) }))
  // The key is built just like `reward_key` in the grants, which is how a reward and its grant are
  // matched.
  const reward = (task: Task) => ({
    key: `reward-${task.key}`,
    text: call.say(
      task.perUnit
        ? [`每人 ${task.value} USDT 手续费抵扣`, `${task.value} USDT off your fees for each`]
        : [`${task.value} USDT 手续费抵扣`, `${task.value} USDT off your fees`],
    ),
    type_label: call.say(['抵扣券', 'Voucher']),
    per_unit: Boolean(task.perUnit),
    value: task.value,
  })
  const passed = tasks.filter((task) => task.done === task.conditions)
  // A task paid per unit earns from the first one, before it is passed. With 4 of 10 done at a
  // value of 5, it has a grant with a total of 20 but doesn't count as passed.
  const earned = tasks.filter((task) => (task.perUnit ? task.done > 0 : task.done === task.conditions))
  const grants = earned.map((task) => ({
    reward_key: `reward-${task.key}`,
    status: task.review ?? 'pending',
  }))
  // Only grants that are pending count; a task whose `review` holds another status is left out.
  const unpaid = grants.filter((grant) => grant.status === 'pending').length
  // `from` and `to` are days relative to today, so the dates move along with the clock: a `from`
  // of -3 always shows a start three days ago.
  const today = dayStart(nowSeconds())
  const poster = `/api/pictures/scenes/${activity.code}.svg`
  return {
    code: activity.code,
    name: call.say(activity.name),
    description: call.say(activity.about),
    poster_url: poster,
    poster_url_en: poster,
    start_date: dayName(today + activity.from * DAY),
    end_date: dayName(today + activity.to * DAY),
    total_count: tasks.length,
    passed_count: passed.length,
    passed: passed.length === tasks.length,
    unpaid_count: unpaid,
    claimable: unpaid,
    computed_at: wallTime(nowSeconds()),
    grants,
    grant_by_reward: Object.fromEntries(
      earned.map((task) => {
        const count = task.perUnit ? task.done : 1
        const status = task.review ?? 'pending'
        return [`reward-${task.key}`, { count, status, total_value: count * task.value }]
      }),
    ),
    rewards: tasks.map((task) => ({ ...reward(task), grant: null })),
    groups: activity.groups.map((group) => ({
      key: group.key,
      title: call.say(group.title),
      tasks: group.tasks.map((task) => ({
        key: task.key,
        title: call.say(task.title),
        description: call.say(task.about),
        hint: task.hint ? call.say(task.hint) : '',
        rewards: [reward(task)],
        condition_group: {
          children: Array.from({ length: task.conditions }, (_, i) => ({ key: `${task.key}-${i}` })),
        },
      })),
    })),
    tasks: tasks.map((task) => ({
      task_key: task.key,
      title: call.say(task.title),
      conditions_done: task.done,
      conditions_total: task.conditions,
      progress: { percent: Math.round((task.done / task.conditions) * 100) },
      passed: task.done === task.conditions,
    })),
  }
}

function taskProgress(call: Call) {
  // Ended activities are found here too, unlike in the list, which leaves them out unless asked.
  const activity = TASK_ACTIVITIES.find((it) => it.code === call.params.code)
  if (!activity) throw notFound(['活动不存在', 'There is no such event'])
  const { tasks, total_count, passed_count, passed, grants, unpaid_count } = standing(call, activity)
  return { progress: { tasks, total_count, passed_count, passed }, grants, unpaid_count }
}

/**
 * A `to` of 0 means that today is the last day, which still counts; -1 ended yesterday.
 */
const isOn = (activity: TaskActivity) => activity.to >= 0

function mine(call: Call) {
  // Only the exact text 'true' includes ended activities.
  const withEnded = call.query.get('include_ended') === 'true'
  return {
    items: TASK_ACTIVITIES.filter((it) => withEnded || isOn(it)).map((it) => standing(call, it)),
  }
}

const V = '/api/v1/task-activities'
const BACKGROUND = '/api/pictures/scenes/new-year-tasks.svg'

export const taskActivityCalls = [
  get(`${V}/entry-config`, 'optional', () => ({
    enabled: true,
    active_activity_count: TASK_ACTIVITIES.filter(isOn).length,
    bg_url: BACKGROUND,
    bg_url_en: BACKGROUND,
  })),
  get(`${V}/mine`, 'required', mine),
  get(`${V}/{code}`, 'required', taskProgress),
]
