const DATE_TIME = /(\d{4})[-/](\d{1,2})[-/](\d{1,2})[T\s]+(\d{1,2}):(\d{2})(?::(\d{2}))?/i

/**
 * Writes the time of a signal by a pattern such as "{m}/{d} {h}:{i}"; "" if there is none. The service writes these by
 * its users' clock, so the digits stay as they are, whatever zone follows them.
 */
export function writtenTime(value: unknown, pattern: string): string {
  const match = DATE_TIME.exec(String(value ?? ''))
  if (!match) return ''
  const [, y, m, d, h, i, s = '0'] = match
  const fields: Record<string, string | undefined> = { y, m, d, h, i, s }
  return pattern.replace(/\{(\w)\}/g, (_, name: string) => fields[name]?.padStart(2, '0') ?? '')
}

export const MONTH_DAY_TIME = '{m}/{d} {h}:{i}'
export const MONTH_DAY_SECOND = '{m}/{d} {h}:{i}:{s}'
