import { notFound, type Call } from '../call.ts'
import { TASK_ACTIVITY, type Task } from '../data/activities.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { get } from '../router.ts'
import { ownStrategies } from '../strategies/own.ts'
import { connectedAccount, dayName, dayStart, wallTime } from '../strategies/wallet.ts'
import { isSurveyDone } from '../surveys.ts'

/** How many of a task's conditions the caller has met. */
function done(call: Call, task: string): number {
  if (task === 'survey') return Number(isSurveyDone(call.world, call.user.id))
  if (task === 'connect') return Number(Boolean(connectedAccount(call)))
  if (task !== 'three-days') return 0
  const now = nowSeconds()
  const runs = ownStrategies(call.world, call.user.id).flatMap((strategy) => strategy.runs)
  return Math.min(3, Math.max(0, ...runs.map((run) => Math.floor(((run.to ?? now) - run.from) / DAY))))
}

/** The task activity as the caller stands in it. */
function taskActivity(call: Call) {
  const tasks = TASK_ACTIVITY.groups
    .flatMap((group) => group.tasks)
    .map((task) => ({ ...task, done: done(call, task.key) }))
  const reward = (task: Task) => ({
    key: `reward-${task.key}`,
    text: call.say([`${task.value} USDT 手续费抵扣`, `${task.value} USDT off your fees`]),
    type_label: call.say(['抵扣券', 'Voucher']),
    per_unit: Boolean(task.perUnit),
    value: task.value,
  })
  const passed = tasks.filter((task) => task.done === task.conditions)
  const grants = passed.map((task, i) => ({
    reward_key: `reward-${task.key}`,
    status: i ? 'pending' : 'granted',
  }))
  const today = dayStart(nowSeconds())
  return {
    code: TASK_ACTIVITY.code,
    name: call.say(TASK_ACTIVITY.name),
    description: call.say(TASK_ACTIVITY.about),
    poster_url: '/api/pictures/scenes/new-year-tasks.svg',
    poster_url_en: '/api/pictures/scenes/new-year-tasks.svg',
    start_date: dayName(today + TASK_ACTIVITY.from * DAY),
    end_date: dayName(today + TASK_ACTIVITY.to * DAY),
    total_count: tasks.length,
    passed_count: passed.length,
    passed: passed.length === tasks.length,
    unpaid_count: grants.filter((grant) => grant.status === 'pending').length,
    claimable: grants.filter((grant) => grant.status === 'pending').length,
    computed_at: wallTime(nowSeconds()),
    grants,
    grant_by_reward: Object.fromEntries(
      grants.map(({ reward_key, status }) => [reward_key, { count: 1, status, total_value: 2 }]),
    ),
    rewards: tasks.map((task) => ({ ...reward(task), grant: null })),
    groups: TASK_ACTIVITY.groups.map((group) => ({
      key: group.key,
      title: call.say(group.title),
      tasks: group.tasks.map((task) => ({
        key: task.key,
        title: call.say(task.title),
        description: call.say(task.about),
        hint: '',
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
  if (call.params.code !== TASK_ACTIVITY.code) throw notFound(['活动不存在', 'There is no such event'])
  const { tasks, total_count, passed_count, passed, grants, unpaid_count } = taskActivity(call)
  return { progress: { tasks, total_count, passed_count, passed }, grants, unpaid_count }
}

const V = '/api/v1/task-activities'
const BACKGROUND = '/api/pictures/scenes/new-year-tasks.svg'

export const taskActivityCalls = [
  get(`${V}/entry-config`, 'optional', () => ({
    enabled: true,
    active_activity_count: 1,
    bg_url: BACKGROUND,
    bg_url_en: BACKGROUND,
  })),
  get(`${V}/mine`, 'required', (call) => ({ items: [taskActivity(call)] })),
  get(`${V}/{code}`, 'required', taskProgress),
]
