import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { countDays, daysOfMonth, daysToAsk, lastDays, moveEnd, presetOf, shiftMonth } from './range'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-31T12:00:00') }))
afterEach(() => void vi.useRealTimers())

test('the last days end today, and are told from any others', () => {
  const week = lastDays(7)
  expect(week).toEqual({ start: '2026-03-25', end: '2026-03-31' })
  expect(presetOf(week)).toBe(7)
  expect(presetOf(lastDays(30))).toBe(30)
  expect(presetOf(lastDays(11))).toBeUndefined()
  vi.setSystemTime(new Date('2026-04-01T00:01:00'))
  expect(presetOf(week)).toBeUndefined()
})

test.each([
  ['start', '2026-03-10', ['2026-03-10', '2026-03-20']],
  ['start', '2026-03-25', ['2026-03-25', '2026-03-25']],
  ['end', '2026-03-05', ['2026-03-05', '2026-03-05']],
] as const)('a new %s on %s never turns the range round', (which, day, [start, end]) =>
  expect(moveEnd({ start: '2026-03-15', end: '2026-03-20' }, which, day)).toEqual({ start, end }),
)

test('the service is asked for all days since the first one', () => {
  const past = { start: '2026-03-12', end: '2026-03-21' }
  expect([countDays(past), daysToAsk(past)]).toEqual([10, 20])
  expect(daysToAsk({ start: '2026-03-31', end: '2026-04-05' })).toBe(6)
  expect(daysToAsk(lastDays(30))).toBe(30)
})

test('months follow each other across the year, each with its own number of days', () => {
  expect([shiftMonth('2026-12', 1), shiftMonth('2027-01', -1)]).toEqual(['2027-01', '2026-12'])
  expect(daysOfMonth('2028-02')).toEqual({ start: '2028-02-01', end: '2028-02-29' })
})
