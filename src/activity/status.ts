import { fieldsOf, type Fields } from '@/api/fields'
import { firstDefined } from '@/api/reply'
import { $tr } from '@/locale'
import { serviceNow } from '@/platform/serviceTime'

export type ActivityStatus = 'upcoming' | 'ongoing' | 'ended' | ''
export type ApplyStatus = 'applied' | 'rejected' | ''
/** Days, hours, minutes and seconds, each with two digits or more. */
export type Countdown = [string, string, string, string]

export function activityStatusOf(value: unknown): ActivityStatus {
  const text = String(value ?? '').toLowerCase()
  if (/upcoming|即将/.test(text)) return 'upcoming'
  if (/ongoing|active|进行/.test(text)) return 'ongoing'
  return /ended|finished|结束/.test(text) ? 'ended' : ''
}

const TEXTS: Record<ActivityStatus, string> = {
  upcoming: 'api_adapters_api_text24',
  ongoing: 'api_adapters_api_text25',
  ended: 'api_adapters_api_text26',
  '': 'api_adapters_api_text4',
}

export const activityStatusText = (value: unknown) => $tr(TEXTS[activityStatusOf(value)])

/** The status by the clock; "" without a start. */
export function statusByTime(startAt: number, endAt: number, now = serviceNow()): ActivityStatus {
  if (!startAt) return ''
  if (now < startAt) return 'upcoming'
  return endAt && now > endAt ? 'ended' : 'ongoing'
}

/** The status by the clock. Without a start time, an activity that isn't over keeps the service's own status. */
export function statusNow(
  { startAt, endAt, status }: { startAt: number; endAt: number; status: ActivityStatus },
  now: number,
): ActivityStatus {
  if (startAt || !endAt) return statusByTime(startAt, endAt, now) || status
  return now > endAt ? 'ended' : status || 'ongoing'
}

/** The time left until a moment; zeros once it has passed. */
export function countdownParts(endAt: number, now = serviceNow()): Countdown {
  const seconds = Math.floor(Math.max(0, (endAt || 0) - now) / 1000)
  const parts = [seconds / 86400, (seconds % 86400) / 3600, (seconds % 3600) / 60, seconds % 60]
  return parts.map((part) => String(Math.floor(part)).padStart(2, '0')) as Countdown
}

/** Whether the user takes part, and if not, why. */
export interface Application {
  isApplied: boolean
  applyStatus: ApplyStatus
  applyRejectReason: string
}

export function readApplication(field: Fields): Application {
  const applied = field.flag('is_applied', 'applied')
  const word = firstDefined(
    field.value('apply_status'),
    field.flag('rejected') ? 'rejected' : applied && 'applied',
  )
  const applyStatus = applyStatusOf(word)
  return {
    isApplied: applied || applyStatus === 'applied',
    applyStatus,
    applyRejectReason: field.line('apply_reject_reason', 'reject_reason'),
  }
}

export function applyStatusOf(value: unknown): ApplyStatus {
  const text = String(value ?? '').toLowerCase()
  if (text.includes('applied')) return 'applied'
  return text.includes('rejected') ? 'rejected' : ''
}

/** Whether any of these members says yes. */
export const anyFlag = (record: unknown, ...names: string[]) =>
  names.some((name) => fieldsOf(record).flag(name))

/** Some rows have the text "null" or the like as their id. */
export const cleanIdText = (id: string) => (/^(undefined|null|nan)$/i.test(id) ? '' : id)
