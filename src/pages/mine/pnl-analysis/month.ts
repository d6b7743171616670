import type { DayFigure } from './figures'
import { countDays, daysOfMonth } from './range'

export interface MonthDay {
  date: string
  /** Null if it isn't known. */
  value: number | null
  /** How strong its colour is, in percent of the month's largest gain or loss. */
  tint: number
}

/** The cells of a month's weeks, which start on Monday; null for days that belong to another month. */
export function layOutMonth(month: string, days: readonly DayFigure[]): (MonthDay | null)[] {
  const { start, end } = daysOfMonth(month)
  const count = countDays({ start, end })
  const values = new Map(days.map(({ date, value }) => [date, value]))
  const inMonth = days.filter(({ date }) => date >= start && date <= end)
  const largest = Math.max(...inMonth.map(({ value }) => Math.abs(value)))
  const blanks = (new Date(start).getUTCDay() + 6) % 7
  return Array.from({ length: Math.ceil((blanks + count) / 7) * 7 }, (_, cell) => {
    const day = cell - blanks + 1
    if (day < 1 || day > count) return null
    const date = `${month}-${String(day).padStart(2, '0')}`
    const value = values.get(date) ?? null
    return { date, value, tint: value ? 14 + 28 * (Math.abs(value) / largest) : 0 }
  })
}
