import { DEFAULT_TARGET_VOLUME, type PioneerBoard } from '@/activity/pioneerBoard'
import { fieldsOf, readFlag, type Fields } from '@/api/fields'
import { growthApi } from '@/api/growth'
import { unwrapData } from '@/api/reply'

/** A task of the limited-time events. The service keeps track of the progress. */
export interface GrowthTask {
  code: string
  title: string
  about: string
  /** "in_progress", "completed" until its reward is paid, then "rewarded". Anything else means that it isn't open. */
  status: string
  reward: string
  /** The reward is worn right away, so nothing is paid out later. */
  isFrame: boolean
  highlighted: boolean
  number: number
  /** What the user has done so far, and figures. */
  steps: Fields
}

export interface GrowthTasks {
  tasks: GrowthTask[]
  done: number
  total: number
}

const NUMBERS: Record<string, number> = {
  task1_onboarding: 1,
  task2_bind_weex: 2,
  task3_first_trade: 3,
  task4_ai_strategy: 4,
  task5_feedback: 5,
  task6_pioneer: 6,
  task7_partner_invite: 7,
  task8_annual: 8,
}

/** Only for users who were invited by a partner. */
const FOR_PARTNER_LINES = ['task6_pioneer', 'task7_partner_invite', 'task8_annual']

const STEPS: Record<string, Record<string, string>> = {
  task1_onboarding: {
    survey: 'growth_step_survey',
    view_strategy: 'growth_step_view_strategy',
  },
  task3_first_trade: {
    started: 'growth_step_started',
    traded: 'growth_step_traded',
  },
  task4_ai_strategy: {
    viewed_analysis: 'growth_step_viewed_analysis',
    ai_created: 'growth_step_ai_created',
    started: 'growth_step_started',
    traded: 'growth_step_traded',
  },
}

export async function fetchGrowthTasks(): Promise<GrowthTasks | null> {
  const field = fieldsOf(unwrapData(await growthApi.getTasks()))
  if (!Array.isArray(field.value('tasks'))) return null
  const tasks = field.list('tasks').map((row, i) => readGrowthTask(row, i + 1))
  return {
    tasks,
    done: field.number('completed_count') ?? 0,
    total: field.number('total_count') ?? tasks.length,
  }
}

export function readGrowthTask(row: unknown, position = 1): GrowthTask {
  const field = fieldsOf(row)
  const code = field.id('code')
  return {
    code,
    title: field.line('title'),
    about: field.text('description').trim(),
    status: field.line('status'),
    reward: field.line('reward_text'),
    isFrame: field.line('reward_type') === 'avatar_frame',
    highlighted: field.flag('highlight'),
    number: NUMBERS[code] ?? field.number('sort_order', 'stage') ?? position,
    steps: fieldsOf(field.record('steps')),
  }
}

export const isOpen = (task: GrowthTask) => task.status === 'in_progress'
const isDone = (task: GrowthTask) => ['completed', 'rewarded'].includes(task.status)
export const isForPartnerLines = (task: GrowthTask) => FOR_PARTNER_LINES.includes(task.code)

export function statusText({ status, isFrame }: GrowthTask): string {
  if (status === 'rewarded') return 'growth_status_rewarded'
  if (status !== 'completed') return 'growth_status_in_progress'
  return isFrame ? 'growth_status_done' : 'growth_status_pending_grant'
}

export function isStepDone({ steps }: GrowthTask, name: string): boolean {
  const value = steps.value(name)
  return readFlag(value) ?? Boolean(value)
}

export const stepsOf = (task: GrowthTask) =>
  Object.entries(STEPS[task.code] ?? {}).map(([name, label]) => ({ label, done: isStepDone(task, name) }))

/** How far along a task is: `current` of `target`. */
export interface Way {
  current: number
  target: number
}

/** The volume traded for the pioneer challenge; the leaderboard knows it best. */
export function pioneerWay(task: GrowthTask, board: PioneerBoard | null): Way {
  const { steps } = task
  const target = board?.targetVolume || steps.number('target_volume', 'target') || DEFAULT_TARGET_VOLUME
  const volume =
    board?.myVolume ?? steps.number('my_volume', 'trade_volume', 'current_volume', 'volume', 'current') ?? 0
  return { current: Math.max(isDone(task) ? target : 0, volume), target }
}

/** On how many of the two annual leaderboards the user is in the top ten. */
export function annualWay(task: GrowthTask): Way {
  const { steps } = task
  const target = steps.number('annual_rank_target', 'dual_rank_target', 'target_count') || 2
  const count = steps.number('annual_rank_count', 'dual_rank_count', 'progress_count', 'completed_count')
  const isInvitingMost = isInTopTen(
    steps,
    ['annual_promotion_top10', 'promotion_top10', 'promote_top10', 'invite_top10'],
    ['annual_promotion_rank', 'promotion_rank', 'promote_rank', 'invite_rank'],
  )
  const isTradingMost = isInTopTen(
    steps,
    ['annual_trade_top10', 'trade_top10', 'trading_top10', 'volume_top10'],
    ['annual_trade_rank', 'trade_rank', 'trading_rank', 'volume_rank'],
  )
  const reached = count ?? Number(isInvitingMost) + Number(isTradingMost)
  return { current: isDone(task) ? target : Math.min(target, Math.max(0, Math.floor(reached))), target }
}

/** If the service says so outright, the rank doesn't matter. */
function isInTopTen(steps: Fields, flags: string[], ranks: string[]): boolean {
  const said = flags.map((name) => readFlag(steps.value(name))).find((flag) => flag !== undefined)
  const rank = steps.number(...ranks) ?? 0
  return said ?? (rank >= 1 && rank <= 10)
}
