import { serviceNow } from './serviceTime'
import { formatTime, readTime } from './time'

/**
 * Days and times as the service counts them: by the clock of Shanghai, whatever the phone says. A day is given as the
 * time at which it starts.
 */

export const DAY = 86_400_000
const OFFSET = 8 * 3_600_000

/** What the user must know of a time by the service's clock: "UTC+8", or "" if the phone's clock says the same. */
export const clockNote = () => (new Date().getTimezoneOffset() * 60_000 === -OFFSET ? '' : 'UTC+8')

/** A time as the service has given it, by its clock. If it names no zone, it already is; what can't be read stays. */
export function formatServiceTime(value: unknown, pattern = '{y}-{m}-{d} {h}:{i}:{s}'): string {
  const time = value ? readTime(value) : null
  return time === null ? String(value || '') : formatTime(time, pattern, 'shanghai')
}

/** A single time by the service's clock, such as "05-10 14:30 UTC+8". Several of them share a `ClockNote`. */
export const withClock = (text: string) => (/\d[-/:]\d/.test(text) ? `${text} ${clockNote()}`.trim() : text)

/** The start of the day at this time. */
export const startOfDayUtc8 = (time = serviceNow()) => Math.floor((time + OFFSET) / DAY) * DAY - OFFSET

/** The start of a day written as 2024-05-01; null for any other text. */
export const parseUtc8Date = (text: string) => (/^\d{4}-\d{2}-\d{2}$/.test(text) ? readTime(text) : null)

/** The day at this time, such as 2024-05-01. */
export const formatUtc8Date = (time: number, pattern = '{y}-{m}-{d}') => formatTime(time, pattern, 'shanghai')

export const shanghaiToday = () => formatUtc8Date(serviceNow())
