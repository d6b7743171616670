/*
 * Checks when a strategy counts as always on or overnight, which hours it starts out with, and how
 * its days are written in both languages.
 */
import { afterEach, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { readRunDays } from './options'
import { ALWAYS, isAlwaysOn, isOvernight, weekdaysText, withHours } from './runTime'

afterEach(() => applyAppLocale('zh'))

test('only the whole week around the clock is always on; other hours keep their days', () => {
  const weekdays = { runMode: readRunDays([1, 2, 3, 4, 5])!, startTime: '00:00', endTime: '23:59' }
  expect([isAlwaysOn(ALWAYS), isAlwaysOn(weekdays)]).toEqual([true, false])
  // Monday to Friday around the clock still counts as having no hours, so the initial ones replace
  // 00:00 and 23:59.
  const withNew = { ...weekdays, ...withHours(weekdays) }
  expect(withNew).toEqual({ ...weekdays, startTime: '08:45', endTime: '12:45' })
  const night = { ...ALWAYS, startTime: '22:00', endTime: '04:00' }
  expect({ ...night, ...withHours(night) }).toEqual(night)
  expect([isOvernight(night), isOvernight(withNew)]).toEqual([true, false])
})

test('days without a name of their own are named one by one', async () => {
  // This relies on the Chinese locale, which `afterEach` restores.
  expect(weekdaysText('[2,7]')).toBe('周二、周日')
  await applyAppLocale('en')
  expect(weekdaysText('[2,7]')).toBe('Tue, Sun')
})
