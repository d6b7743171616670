import { $tr } from '@/locale'
import { DAY, parseUtc8Date, startOfDayUtc8 } from '@/platform/days'
import { serviceNow } from '@/platform/serviceTime'

/** How much time is left in an activity, whose last day counts in full. Empty if the day can't be read. */
export function deadlineText(lastDay: string, now = serviceNow()): string {
  const end = parseUtc8Date(lastDay)
  if (end === null) return ''
  const days = (end - startOfDayUtc8(now)) / DAY
  if (days < 0) return $tr('reward_activity_ended')
  return days ? $tr('reward_activity_days_left', { days: days + 1 }) : $tr('reward_activity_ends_today')
}
