import { DAY, formatUtc8Date, parseUtc8Date, startOfDayUtc8 } from '@/platform/days'

/** A range of this many days that ends today. */
export type DayPreset = '3d' | '7d' | '30d'

/** The first and the last day of a range. */
export interface Days {
  first: number
  last: number
}

/** Days that the user has picked, or a range that moves on at midnight. */
export type DayRange = 'today' | 'yesterday' | 'all' | DayPreset | Days

export const DAY_PRESETS = [
  { value: '3d', label: 'mine_positions_filter_3d' },
  { value: '7d', label: 'mine_positions_filter_7d' },
  { value: '30d', label: 'mine_positions_filter_30d' },
] as const

const LENGTHS: Record<string, number> = { today: 1, '3d': 3, '7d': 7, '30d': 30 }

export const isDayPreset = (range: unknown): range is DayPreset =>
  DAY_PRESETS.some(({ value }) => value === range)

/** No user's first day is earlier. Nobody knows which days the service takes if it gets none. */
const FIRST_DAY = parseUtc8Date('2020-01-01')!

/** The range that a page is asked for in its address. */
export const readDayRange = (text = '', fallback: DayRange): DayRange =>
  text === 'today' || text === 'yesterday' || isDayPreset(text) ? text : fallback

/** Which days a range means. */
export function daysOf(range: DayRange, today = startOfDayUtc8()): Days {
  if (typeof range === 'object') return range
  if (range === 'yesterday') return { first: today - DAY, last: today - DAY }
  if (range === 'all') return { first: FIRST_DAY, last: today }
  return { first: today - (LENGTHS[range]! - 1) * DAY, last: today }
}

/** From the first moment of a range to the first moment after it. */
export function dayRangeBounds(range: DayRange): { start: number; end: number } {
  const { first, last } = daysOf(range)
  return { start: first, end: last + DAY }
}

/** "05/04-05/10", or the one day. */
export function daysText({ first, last }: Days, { pattern = '{m}/{d}', between = '-' } = {}): string {
  return [...new Set([first, last].map((day) => formatUtc8Date(day, pattern)))].join(between)
}
