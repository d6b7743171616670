/** Whose clock a time is read or written by. */
export type Zone = 'local' | 'utc' | 'shanghai'

const SHANGHAI_OFFSET = 8 * 3_600_000
const DATE = '{y}-{m}-{d}'
const DATE_TIME = '{y}-{m}-{d} {h}:{i}:{s}'

const DATE_TEXT =
  /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[T\s]+(\d{1,2})(?::(\d{1,2})(?::(\d{1,2})(?:\.(\d+))?)?)?)?\s*(Z|[+-]\d{2}:?\d{2})?$/i

/**
 * Reads a time from the service as milliseconds. Numbers up to 10^12 are seconds. Texts are dates; if they name no
 * zone, the given one counts, which usually is the service's own. A day without a time means midnight there. Null if
 * there is no time in it.
 */
export function readTime(value: unknown, zone: Zone = 'shanghai'): number | null {
  if (value instanceof Date) return finite(value.getTime())
  if (typeof value === 'number') return finite(value > 1e12 ? value : value * 1000)
  const text = typeof value === 'string' ? value.trim() : ''
  if (/^\d+$/.test(text)) return readTime(Number(text))

  const match = DATE_TEXT.exec(text)
  // Browsers find a date in almost any text with a number: accept only texts that name a year.
  if (!match) return /\b\d{4}\b/.test(text) ? finite(Date.parse(text)) : null
  const [, year, month, day, hour = 0, minute = 0, second = 0, fraction = 0, offset] = match
  if (Number(month) > 12 || Number(day) > 31 || Number(hour) > 24) return null
  const parts = [year, Number(month) - 1, day, hour, minute, second, Number(`0.${fraction}`) * 1000].map(
    Number,
  ) as [number, number, number, number, number, number, number]
  if (offset) return Date.UTC(...parts) - offsetOf(offset)
  if (zone === 'local') return new Date(...parts).getTime()
  return Date.UTC(...parts) - (zone === 'shanghai' ? SHANGHAI_OFFSET : 0)
}

/** A time in milliseconds, 0 if there is none. */
export const parseTimestamp = (value: unknown, zone?: Zone) => readTime(value, zone) ?? 0

/** Writes a time by a pattern of {y} {m} {d} {h} {i} {s}, each with its leading zero, and {a}, the Chinese weekday. */
export function formatTime(time: number, pattern: string, zone: Zone = 'local'): string {
  const shift =
    zone === 'local'
      ? -new Date(time).getTimezoneOffset() * 60_000
      : zone === 'shanghai'
        ? SHANGHAI_OFFSET
        : 0
  const date = new Date(time + shift)
  const fields: Record<string, string | number> = {
    y: date.getUTCFullYear(),
    m: date.getUTCMonth() + 1,
    d: date.getUTCDate(),
    h: date.getUTCHours(),
    i: date.getUTCMinutes(),
    s: date.getUTCSeconds(),
    a: '日一二三四五六'.charAt(date.getUTCDay()),
  }
  return pattern.replace(/\{([ymdhisa])+\}/g, (_, name: string) =>
    name === 'a' ? String(fields.a) : String(fields[name]).padStart(2, '0'),
  )
}

/** The local day of a time, such as 2024-05-01. What can't be read shows as it came. */
export const formatDate = (value: unknown) => shown(value, DATE)

/** The local time to the second. */
export const formatCardDateTime = (value: unknown) => shown(value, DATE_TIME)

/** The same for news: the service writes their times in UTC and doesn't say so. */
export const formatDateTime = (value: unknown, pattern = DATE_TIME) =>
  shown(value, pattern, /\dT\d/i.test(String(value)) ? 'utc' : undefined)

function shown(value: unknown, pattern: string, zone?: Zone): string {
  if (!value) return ''
  // A day alone stays that day everywhere.
  const time = readTime(value, /:/.test(String(value)) ? zone : 'local')
  return time === null ? String(value) : formatTime(time, pattern)
}

function offsetOf(text: string): number {
  if (/z/i.test(text)) return 0
  const [, sign, hours, minutes] = /([+-])(\d{2}):?(\d{2})/.exec(text) ?? []
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) * 60_000
}

const finite = (time: number) => (Number.isFinite(time) ? time : null)
