import type { Campaign } from '@/activity/campaign'
import { countdownParts } from '@/activity/status'
import { DAY } from '@/platform/days'
import { readTime } from '@/platform/time'

const WALL_TIME = /\d{4}-\d{1,2}-\d{1,2}[T\s]\d{1,2}:\d{1,2}(:\d{1,2})?/

/** The service writes deadlines in Shanghai's time, whatever zone it adds. 0 if there is none. */
export const readDeadline = (text: string) => readTime(WALL_TIME.exec(text)?.[0], 'shanghai') ?? 0

/** Until when this user can earn something, in ms, and what ends then; 0 if there is no end, or it has passed. */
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
  const [days, ...clock] = countdownParts(until, now)
  return { days: Number(days), clock: clock.join(':'), isUrgent: left <= 3 * DAY }
}
