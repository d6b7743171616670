import { $tr } from '@/locale'
import { DAY } from '@/platform/days'
import { formatTime, readTime } from '@/platform/time'

/** Midnight of a day such as 2025-01-31, by the phone's clock; null for any other text. */
const readDay = (text: string) => (/^\d{4}-\d{2}-\d{2}$/.test(text) ? readTime(text) : null)

/** How long an activity goes on whose last day this is, today included. Says nothing where the day can't be read. */
export function deadlineText(lastDay: string, now = Date.now()): string {
  const end = readDay(lastDay)
  const today = readDay(formatTime(now, '{y}-{m}-{d}'))
  if (end === null || today === null) return ''
  // Rounded: a day on which the clock is changed has 23 or 25 hours.
  const days = Math.round((end - today) / DAY)
  if (days < 0) return $tr('reward_activity_ended')
  return days ? $tr('reward_activity_days_left', { days: days + 1 }) : $tr('reward_activity_ends_today')
}
