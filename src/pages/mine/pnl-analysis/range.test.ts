/*
 * Checks the date arithmetic on day and month texts: presets, moving one end of a range, the
 * number of days to ask for, and month lengths.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { countDays, daysOfMonth, daysToAsk, moveEnd, presetOf, shiftMonth } from './range'

// At 20:00 UTC on 30 March it is already 04:00 on 31 March in Shanghai, so a "today" taken from
// the UTC date would be a day behind.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-03-30T20:00Z') }))
afterEach(() => void vi.useRealTimers())

// The third range has 11 days; the fourth has 7 but ends the day before today.
test('a preset is told from any other days, and from its own of yesterday', () => {
  const presets = [
    ['2026-03-25', '2026-03-31'],
    ['2026-03-02', '2026-03-31'],
    ['2026-03-21', '2026-03-31'],
    ['2026-03-24', '2026-03-30'],
  ].map(([start = '', end = '']) => presetOf({ start, end }, '2026-03-31'))
  expect(presets).toEqual([7, 30, undefined, undefined])
})

test.each([
  ['start', '2026-03-10', ['2026-03-10', '2026-03-20']],
  ['start', '2026-03-25', ['2026-03-25', '2026-03-25']],
  ['end', '2026-03-05', ['2026-03-05', '2026-03-05']],
] as const)('a new %s on %s never turns the range round', (which, day, [start, end]) =>
  expect(moveEnd({ start: '2026-03-15', end: '2026-03-20' }, which, day)).toEqual({ start, end }),
)

// From 12 March to today, the 31st, are 20 days, though the range itself has 10. A range that ends
// after today is counted to its own end.
test('the service is asked for all days since the first one', () => {
  const past = { start: '2026-03-12', end: '2026-03-21' }
  expect([countDays(past), daysToAsk(past)]).toEqual([10, 20])
  expect(daysToAsk({ start: '2026-03-31', end: '2026-04-05' })).toBe(6)
})

test('months follow each other across the year, each with its own number of days', () => {
  expect([shiftMonth('2026-12', 1), shiftMonth('2027-01', -1)]).toEqual(['2027-01', '2026-12'])
  expect(daysOfMonth('2028-02')).toEqual({ start: '2028-02-01', end: '2028-02-29' })
})
