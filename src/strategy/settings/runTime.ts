import { readJson } from '@/api/fields'
import { getCurrentLocale } from '@/locale'
import type { StrategyConfigForm } from './form'
import { EVERY_DAY } from './options'

type RunTime = Pick<StrategyConfigForm, 'runMode' | 'startTime' | 'endTime'>

const isWholeDay = ({ startTime, endTime }: RunTime) =>
  (!startTime || startTime === '00:00') && (!endTime || endTime === '23:59')

/** It runs around the clock on all days, like any strategy that doesn't name any. */
export const isAlwaysOn = (time: RunTime) => (!time.runMode || time.runMode === EVERY_DAY) && isWholeDay(time)

export const ALWAYS: RunTime = { runMode: EVERY_DAY, startTime: '00:00', endTime: '23:59' }

/** Initial hours if there were none. Existing ones stay, and so do the days. */
export const withHours = (time: RunTime): Partial<RunTime> => ({
  runMode: time.runMode || EVERY_DAY,
  ...(isWholeDay(time) && { startTime: '08:45', endTime: '12:45' }),
})

/** It runs past midnight. */
export const isOvernight = ({ startTime, endTime }: Pick<RunTime, 'startTime' | 'endTime'>) =>
  Boolean(startTime && endTime) && startTime > endTime

/** The days of a list that has no name of its own: "Tue, Thu". */
export function weekdaysText(value: string): string {
  const days = readJson(value)
  if (!Array.isArray(days)) return value
  const locale = getCurrentLocale()
  const { format } = new Intl.DateTimeFormat(locale, { weekday: 'short', timeZone: 'UTC' })
  // 1 January 2024 was a Monday.
  return days.map((day) => format(Date.UTC(2024, 0, Number(day)))).join(locale === 'en' ? ', ' : '、')
}
