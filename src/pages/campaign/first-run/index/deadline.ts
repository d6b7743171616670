import type { Campaign } from '@/activity/campaign'
import { readTime } from '@/platform/time'

const WALL_TIME = /\d{4}-\d{1,2}-\d{1,2}[T\s]\d{1,2}:\d{1,2}(:\d{1,2})?/
const DAY = 86_400_000

/** The service writes deadlines on the clock of Shanghai, whatever zone it puts behind them. 0 without one. */
export const readDeadline = (text: string) => readTime(WALL_TIME.exec(text)?.[0], 'shanghai') ?? 0

/** Until when this user can earn something, in ms, and whose end that is; 0 when it has none, or is over. */
export function deadlineOf({ isOver, me, details }: Campaign): { time: number; isOwn: boolean } {
  const own = readDeadline(me.line('deadline_at'))
  return { time: isOver ? 0 : own || readDeadline(details.endAt), isOwn: own > 0 }
}

export interface Countdown {
  days: number
  clock: string
  isUrgent: boolean
}

/** Null once the time is up. */
export function countDown(until: number, now: number): Countdown | null {
  const left = until - now
  if (left <= 0) return null
  const seconds = Math.floor((left % DAY) / 1000)
  const clock = [seconds / 3600, (seconds / 60) % 60, seconds % 60]
  return {
    days: Math.floor(left / DAY),
    clock: clock.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':'),
    isUrgent: left <= 3 * DAY,
  }
}
