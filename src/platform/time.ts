/** What a date text without a zone of its own means. */
export type Zone = 'local' | 'utc' | 'shanghai'

const SHANGHAI_OFFSET = 8 * 3_600_000

/**
 * Reads a time from the service: 10 digits are seconds, other numbers milliseconds, and texts are dates
 * whose own zone counts before the given one. Null when there is no time in it.
 */
export function readTime(value: unknown, zone: Zone = 'local'): number | null {
  if (value instanceof Date) return finite(value.getTime())
  const text = typeof value === 'number' ? String(value) : typeof value === 'string' ? value.trim() : ''
  if (!text) return null
  if (/^\d+$/.test(text)) return Number(text) * (text.length === 10 ? 1000 : 1)

  const match =
    /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[T\s]+(\d{1,2}):(\d{2})(?::(\d{2})(?:\.(\d+))?)?)?\s*(Z|[+-]\d{2}:?\d{2})?$/i.exec(
      text,
    )
  if (!match) return finite(Date.parse(text))
  const [, year, month, day, hour = '0', minute = '0', second = '0', fraction = '0', offset] = match
  const parts = [year, Number(month) - 1, day, hour, minute, second, Number(`0.${fraction}`) * 1000].map(
    Number,
  ) as [number, number, number, number, number, number, number]
  if (offset) return finite(Date.UTC(...parts) - offsetOf(offset))
  if (zone === 'local') return finite(new Date(...parts).getTime())
  return finite(Date.UTC(...parts) - (zone === 'shanghai' ? SHANGHAI_OFFSET : 0))
}

/** Writes a time by a pattern of {y} {m} {d} {h} {i} {s}, each with its leading zero. */
export function formatTime(time: number, pattern: string, zone: Zone = 'local'): string {
  const shift =
    zone === 'local'
      ? -new Date(time).getTimezoneOffset() * 60_000
      : zone === 'shanghai'
        ? SHANGHAI_OFFSET
        : 0
  const date = new Date(time + shift)
  const fields: Record<string, number> = {
    y: date.getUTCFullYear(),
    m: date.getUTCMonth() + 1,
    d: date.getUTCDate(),
    h: date.getUTCHours(),
    i: date.getUTCMinutes(),
    s: date.getUTCSeconds(),
  }
  return pattern.replace(/\{([ymdhis])\}/g, (_, name: string) => String(fields[name]).padStart(2, '0'))
}

function offsetOf(text: string): number {
  if (/z/i.test(text)) return 0
  const [, sign, hours, minutes] = /([+-])(\d{2}):?(\d{2})/.exec(text) ?? []
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) * 60_000
}

const finite = (time: number) => (Number.isFinite(time) ? time : null)
