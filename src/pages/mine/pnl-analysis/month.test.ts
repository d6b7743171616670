/*
 * Checks the calendar layout of a month: how many cells it has, where its first day falls and how
 * strongly each day is tinted.
 */
import { expect, test } from 'vitest'
import { layOutMonth } from './month'

// August 2027 starts on a Sunday, so 6 blanks and 31 days need 42 cells; February 2027 starts on a
// Monday and fills exactly 28.
test.each([
  ['2027-08', 6, 6],
  ['2027-02', 4, 0],
])('%s has %i weeks from Monday on, with %i cells before its first day', (month, weeks, blanks) => {
  const cells = layOutMonth(month, [])
  expect(cells).toHaveLength(weeks * 7)
  expect(cells.findIndex((cell) => cell !== null)).toBe(blanks)
})

// The 900 of 31 January is ignored, so the largest is 100 and -50 gets 14 + 28 * 0.5 = 28.
test('a day without a figure is unknown, and the strongest colour is that of the month, not of the days around it', () => {
  const days = [
    { date: '2027-01-31', value: 900 },
    { date: '2027-02-01', value: -50 },
    { date: '2027-02-02', value: 100 },
    { date: '2027-02-03', value: 0 },
  ]
  expect(layOutMonth('2027-02', days).slice(0, 4)).toEqual([
    { date: '2027-02-01', value: -50, tint: 28 },
    { date: '2027-02-02', value: 100, tint: 42 },
    { date: '2027-02-03', value: 0, tint: 0 },
    { date: '2027-02-04', value: null, tint: 0 },
  ])
})
