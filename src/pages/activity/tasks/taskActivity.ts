import { countUnpaidRewards } from '@/activity/unpaidRewards'
import { resolveAssetUrl } from '@/api/assets'
import { fieldsOf, type Fields } from '@/api/fields'
import { findList, unwrapData } from '@/api/reply'
import { taskActivityApi } from '@/api/taskActivity'
import { getCurrentLocale } from '@/locale'
import { formatTrimmedNumber } from '@/ui/format'

/** An activity made of tasks, with the user's progress. */
export interface TaskActivity {
  code: string
  name: string
  about: string
  poster: string
  /** Days, as the service writes them. */
  start: string
  end: string
  done: number
  total: number
  /** Rewards that haven't been paid out yet. */
  unpaid: number
  groups: TaskGroup[]
  /** The different rewards that can be earned. */
  rewards: string[]
  updatedAt: string
}

interface TaskGroup {
  key: string
  title: string
  tasks: Task[]
}

export interface Task {
  key: string
  /** Counted over all groups, from 1. */
  order: number
  title: string
  about: string
  hint: string
  passed: boolean
  percent: number
  /** How many conditions are met, and how many there are. */
  done: number
  total: number
  rewards: TaskReward[]
}

export interface TaskReward {
  key: string
  text: string
  /** The status of the payout; empty before there is one. */
  status: string
  /** For a reward that is paid for each invited person. */
  invited: { count: number; total: string } | null
}

/** The rows as they came. `readTaskActivity` reads each of them, together with a newer answer about the chosen one. */
export const fetchTaskActivities = async (withEnded: boolean) =>
  findList(await taskActivityApi.getMine(withEnded ? { include_ended: true } : undefined))

/** Null if the answer says nothing about progress. */
export async function fetchTaskProgress(code: string): Promise<Fields | null> {
  const detail = fieldsOf(unwrapData(await taskActivityApi.getDetail(code)))
  return detail.value('progress') ? detail : null
}

export const codeOf = (row: unknown) => fieldsOf(row).id('code')

/** The chosen activity stays chosen. If it is gone, the first one with rewards still to come takes its place. */
export function chooseActivity(rows: readonly unknown[], code: string): string {
  const isThere = rows.some((row) => codeOf(row) === code)
  const unpaid = code ? rows.find((row) => countUnpaidRewards(fieldsOf(row)) > 0) : undefined
  return isThere ? code : codeOf(unpaid ?? rows[0])
}

export function readTaskActivity(row: unknown, detail?: Fields | null): TaskActivity {
  const field = fieldsOf(row)
  const progress = fieldsOf(detail?.record('progress'))
  const entries = progress.list('tasks')
  const entryOf = byKey(entries.length ? entries : field.list('tasks'), 'task_key')
  const grants = detail?.value('grants') ? detail : field
  const rewardOf = rewardReader(field, grants.list('grants'))

  let order = 0
  const groups = field.list('groups').map((it, i) => {
    const group = fieldsOf(it)
    return {
      key: group.id('key') || `group-${i}`,
      title: group.line('title'),
      tasks: group.list('tasks').map((task) => readTask(fieldsOf(task), ++order, entryOf, rewardOf)),
    }
  })
  const passed = groups.flatMap((group) => group.tasks).filter((task) => task.passed)
  return {
    code: field.id('code'),
    name: field.line('name', 'code'),
    about: field.text('description').trim(),
    poster: resolveAssetUrl(
      getCurrentLocale() === 'en' ? field.line('poster_url_en', 'poster_url') : field.line('poster_url'),
    ),
    start: field.line('start_date'),
    end: field.line('end_date'),
    done: passed.length,
    total: progress.number('total_count') || field.number('total_count') || order,
    unpaid: countUnpaidRewards(grants),
    groups,
    rewards: [...new Set(field.list('rewards').map((it) => rewardText(fieldsOf(it))))].filter(Boolean),
    updatedAt: field.line('computed_at'),
  }
}

function readTask(
  field: Fields,
  order: number,
  entryOf: (key: string) => Fields,
  rewardOf: (reward: unknown) => TaskReward,
): Task {
  const key = field.id('key')
  const entry = entryOf(key)
  const conditions = fieldsOf(field.record('condition_group')).list('children')
  const passed = entry.flag('passed')
  const percent = passed ? 100 : (fieldsOf(entry.record('progress')).number('percent') ?? 0)
  return {
    key,
    order,
    title: field.line('title') || entry.line('title') || key,
    about: field.text('description').trim(),
    hint: field.text('hint').trim(),
    passed,
    percent: Math.min(100, Math.max(0, percent)),
    done: entry.number('conditions_done') ?? 0,
    total: entry.number('conditions_total') || conditions.length,
    rewards: field.list('rewards').map(rewardOf),
  }
}

/** The service adds up what it has granted for a reward. Without that sum, the single grants show the status. */
function rewardReader(activity: Fields, grants: unknown[]): (reward: unknown) => TaskReward {
  const summaries = new Map<string, unknown>()
  for (const it of activity.list('rewards')) {
    const reward = fieldsOf(it)
    summaries.set(reward.id('key'), reward.record('grant'))
  }
  for (const [key, summary] of Object.entries(activity.record('grant_by_reward'))) summaries.set(key, summary)
  const grantOf = byKey(grants, 'reward_key')

  return (row) => {
    const reward = fieldsOf(row)
    const key = reward.id('key')
    const summary = fieldsOf(summaries.get(key))
    const count = summary.number('count') ?? 0
    const total = summary.line('total_value') || formatTrimmedNumber(count * (reward.number('value') ?? 0))
    return {
      key,
      text: rewardText(reward),
      status: (count || summary.line('status') ? summary : grantOf(key)).line('status'),
      invited: reward.flag('per_unit') && count > 0 ? { count, total } : null,
    }
  }
}

const rewardText = (reward: Fields) => reward.line('text', 'type_label', 'key')

function byKey(rows: unknown[], name: string): (key: string) => Fields {
  const found = new Map(rows.map((row) => [fieldsOf(row).id(name), fieldsOf(row)]))
  return (key) => found.get(key) ?? fieldsOf(null)
}
