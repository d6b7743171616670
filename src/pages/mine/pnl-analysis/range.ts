import { shanghaiToday } from '@/platform/days'

/** The service's days, as texts such as "2027-01-31", so that comparing the texts compares the days. */
export interface PnlRange {
  start: string
  end: string
}

const PRESETS = [7, 30] as const
export type Preset = (typeof PRESETS)[number]

const DAY = 86_400_000

/** Counted in UTC, where every day has 24 hours. */
const numberOf = (day: string) => Date.parse(day) / DAY
const dayOf = (number: number) => new Date(number * DAY).toISOString().slice(0, 10)

export const countDays = ({ start, end }: PnlRange) => numberOf(end) - numberOf(start) + 1

/** The preset with exactly these days; undefined for any other range. */
export const presetOf = (range: PnlRange, today: string) =>
  range.end === today ? PRESETS.find((count) => count === countDays(range)) : undefined

/** Changes the first or the last day. The other end moves along if necessary. */
export function moveEnd({ start, end }: PnlRange, which: keyof PnlRange, day: string): PnlRange {
  return which === 'start'
    ? { start: day, end: day > end ? day : end }
    : { start: day < start ? day : start, end: day }
}

/** How many days to ask for: the service returns its latest ones. */
export const daysToAsk = ({ start, end }: PnlRange) =>
  countDays({ start, end: [end, shanghaiToday()].sort().at(-1)! })

export const monthOf = (day: string) => day.slice(0, 7)

/** The month this many months later. */
export const shiftMonth = (month: string, months: number) => {
  const [year = 0, number = 0] = month.split('-').map(Number)
  return monthOf(new Date(Date.UTC(year, number - 1 + months)).toISOString())
}

export const daysOfMonth = (month: string): PnlRange => ({
  start: `${month}-01`,
  end: dayOf(numberOf(`${shiftMonth(month, 1)}-01`) - 1),
})

/** 01-31. */
export const shortDay = (day: string) => day.slice(5)
