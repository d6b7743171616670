import { rewardsOf, type Campaign } from '@/activity/campaign'
import { fieldsOf } from '@/api/fields'

export type StageState = 'done' | 'spent' | 'pending' | 'over' | 'live' | 'locked'

export interface Stage {
  state: StageState
  /** Hours count towards it, or did until the campaign ended. */
  hasBegun: boolean
  hours: number
  target: number
  reward: string
  /** As the service writes it; "" before that. */
  achievedAt: string
}

export interface Progress {
  stages: [Stage, Stage]
  /** The user's hours now count towards the second stage, even while the first one waits for it to begin. */
  inSecond: boolean
  hours: number
  target: number
  left: number
}

const DAY = 24

export function readProgress(campaign: Campaign): Progress {
  const { enrolled, terms, me, details } = campaign
  const total = readHours(details.standing, 'runtime_hours') ?? daysToHours(me.number('streak_days'))
  const achievedAt = [me.line('stage1_at'), me.line('stage2_at')] as const
  const [first, second] = [achievedAt[0] !== '', achievedAt[1] !== '']
  const [target1, target2] = terms.hours

  const isHeld = first && !second && total <= target1
  const inSecond = first && !isHeld
  const target = Math.max(1, inSecond ? target2 : target1)
  const inStage =
    readHours(details.standing, 'runtime_hours_in_stage') ?? (inSecond ? total - target1 : total)
  const hours = isHeld || second ? target : Math.min(target, inStage)

  const isSpent = campaign.isSpent || me.value('status') === 'pool_blocked'
  // A stage stays reached, even if the money is spent or the campaign is over.
  const stateOf = (isReached: boolean, isOpen: boolean): StageState => {
    if (isReached) return 'done'
    if (isSpent) return 'spent'
    if (campaign.isOver) return 'over'
    return isOpen ? 'live' : 'locked'
  }
  const [reward1, reward2] = rewardsOf(terms)
  return {
    stages: [
      {
        state: !first && !isSpent && isFeePending(me) ? 'pending' : stateOf(first, enrolled),
        hasBegun: enrolled,
        hours: Math.min(target1, total),
        target: target1,
        reward: reward1,
        achievedAt: achievedAt[0],
      },
      {
        state: stateOf(second, first),
        hasBegun: first,
        hours: Math.min(target2, Math.max(0, total - target1)),
        target: target2,
        reward: reward2,
        achievedAt: achievedAt[1],
      },
    ],
    inSecond,
    hours,
    target,
    left: target - hours,
  }
}

/** The fees are still being counted. */
const isFeePending = (me: Campaign['me']) =>
  me.value('status') === 'fee_pending' || fieldsOf(me.record('fee')).flag('pending')

/** Null means no hours yet; undefined that the service counts days instead. */
export function readHours(row: Record<string, unknown>, name: string): number | undefined {
  const hours = row[name] === null ? 0 : fieldsOf(row).number(name)
  return hours !== null && hours >= 0 ? hours : undefined
}

export const daysToHours = (days: number | null) => DAY * Math.max(0, days ?? 0)

/** How much of each day in a stage is done, in percent. */
export function daysOfStage({ target, hours }: Pick<Stage, 'target' | 'hours'>): number[] {
  return Array.from({ length: Math.max(1, Math.ceil(target / DAY)) }, (_, day) => {
    const from = DAY * day
    const length = Math.min(DAY, Math.max(1, target - from))
    return Math.round(Math.min(1, Math.max(0, (hours - from) / length)) * 100)
  })
}

/** 7.25 is "7.3", 120.04 is "120". */
export const formatHours = (hours: number) => String(Math.round(hours * 10) / 10)
