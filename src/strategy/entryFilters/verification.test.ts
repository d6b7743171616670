/*
 * Pins down how typed readings become verdicts: for one check, for several verdicts together and
 * for a whole filter set. The cases dwell on when a missing reading or limit leaves the outcome
 * unknown and when it still decides.
 */
import { expect, test, vi } from 'vitest'
import { newRow, type FilterGroup } from './filterGroups'
import { filterFormula } from './filterTexts'
import { combineVerdicts, verdictOf, verify } from './verification'

const session = { start_time: '22:00', end_time: '02:00' }
const band = { min_value: 30, max_value: 70 }

// '7:05' is unknown because the hour needs two digits. Without its limit `volume_ratio` fails, but
// `rsi_threshold` without any limit is unknown. With '>=', 80 passes although it exceeds
// `max_value`, as the operator picks one limit.
test.each([
  ['trade_session', session, '23:30', 'pass'],
  ['trade_session', session, '01:00', 'pass'],
  ['trade_session', session, '12:00', 'fail'],
  ['trade_session', session, '7:05', 'unknown'],
  ['trade_session', { start_time: '09:00' }, '10:00', 'unknown'],
  ['volume_ratio', { min_ratio: '1.2' }, '1.5', 'pass'],
  ['volume_ratio', { min_ratio: 1.2 }, ' ', 'unknown'],
  ['volume_ratio', {}, '1.5', 'fail'],
  ['atr_range', { min_pct: 0.3, max_pct: 3 }, '3.1', 'fail'],
  ['rsi_threshold', { operator: 'lt', max_value: 30 }, '25', 'pass'],
  ['rsi_threshold', { operator: '>=', ...band }, '80', 'pass'],
  ['rsi_threshold', band, '80', 'fail'],
  ['rsi_threshold', {}, '50', 'unknown'],
  ['candle_body', { min_value: 1 }, '2', 'unknown'],
] as const)('%s with %o: %s is %s', (indicator, params, typed, verdict) => {
  expect(verdictOf({ indicator, params, negate: false }, typed)).toBe(verdict)
  // Negation swaps pass and fail but can't settle an unknown.
  const opposite = { pass: 'fail', fail: 'pass', unknown: 'unknown' }[verdict]
  expect(verdictOf({ indicator, params, negate: true }, typed)).toBe(opposite)
})

test('a check for working days asks for nothing', () => {
  // Month 0 is January, and this day is a Saturday. Local noon falls on the weekend in UTC+8
  // whatever time zone the test runs in.
  vi.useFakeTimers({ now: new Date(2027, 0, 2, 12) })
  const item = { indicator: 'weekday_only', params: {} }
  expect([false, true].map((negate) => verdictOf({ ...item, negate }, ''))).toEqual(['fail', 'pass'])
  vi.useRealTimers()
})

test.each([
  ['ALL', ['fail', 'unknown'], 'fail'],
  ['ALL', ['pass', 'unknown'], 'unknown'],
  ['ANY', ['pass', 'unknown'], 'pass'],
  ['ANY', ['fail', 'unknown'], 'unknown'],
  ['OR', ['fail', 'fail'], 'fail'],
  ['AND', [], 'unknown'],
] as const)('%s of %j is %s', (logic, verdicts, result) =>
  expect(combineVerdicts(verdicts, logic)).toBe(result),
)

/**
 * A leading `!` marks a negated check.
 */
const group = (name: string, logic: string, codes: string[], isActive = true): FilterGroup => ({
  ...newRow(),
  name,
  logic,
  isActive,
  items: codes.map((code) => ({
    ...newRow(),
    indicator: code.replace('!', ''),
    params: { min_ratio: 1 },
    negate: code.startsWith('!'),
  })),
})

test('only active groups count, in the formula and in the result', () => {
  const groups = [
    group('X', 'ALL', ['A', '!B']),
    group('off', 'ALL', ['volume_ratio'], false),
    group('', 'ANY', ['volume_ratio', 'D']),
  ]
  expect(filterFormula({ groups, relation: 'OR' }, null)).toBe('(A AND NOT B) OR (volume_ratio OR D)')
  // A and B have no known bounds, so X stays unknown. In the unnamed group 2 reaches the minimum
  // of 1, which settles ANY despite D, and then the OR of both groups.
  expect(verify({ groups, relation: 'OR' }, () => '2')).toEqual({
    lines: [
      { name: 'X', verdict: 'unknown' },
      { name: '未命名组', verdict: 'pass' },
    ],
    result: 'pass',
  })
})
