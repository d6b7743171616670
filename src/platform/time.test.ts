/*
 * Checks how times in many forms are read into milliseconds, and how they are written again in the
 * zone of the device, of the service or of a pattern's caller. The device's zone is set through
 * TZ, so the expected texts don't depend on the machine.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { formatServiceTime } from './days'
import { formatCardDateTime, formatDate, formatDateTime, formatTime, readTime } from './time'

/**
 * Months count from 0, so 4 is May. In seconds this is 1714550400.
 */
const eightUtc = Date.UTC(2024, 4, 1, 8)

describe('readTime', () => {
  test.each([
    [1714550400, eightUtc],
    ['1714550400', eightUtc],
    [1714550400000, eightUtc],
    ['1714550400000', eightUtc],
    ['2024-05-01T08:00:00Z', eightUtc],
    ['2024-05-01 08:00:00.250+00:00', eightUtc + 250],
    ['2024-05-01T03:00:00-05:00', eightUtc],
    ['2024-05-01T16:00+0800', eightUtc],
    ['Wed, 01 May 2024 08:00:00 GMT', eightUtc],
    [new Date(eightUtc), eightUtc],
  ])('%s is one moment whatever zone is asked for', (value, time) => {
    expect(readTime(value)).toBe(time)
    // A number or a named offset settles the moment, so the zone argument must change nothing.
    expect(readTime(value, 'shanghai')).toBe(time)
  })

  test.each([
    ['2024-05-01 16:00', 'shanghai', eightUtc],
    ['2024/5/1 8:0:0', 'utc', eightUtc],
    ['2024-5-1 8', 'utc', eightUtc],
    ['2024-05-01', 'utc', Date.UTC(2024, 4, 1)],
    ['2024-05-01T08:00', 'local', new Date(2024, 4, 1, 8).getTime()],
    ['2024-05-01', 'local', new Date(2024, 4, 1).getTime()],
  ] as const)('%s without a zone is read in %s', (value, zone, time) => {
    // In the first case, 16:00 in Shanghai less its 8 hours is 08:00 UTC.
    expect(readTime(value, zone)).toBe(time)
  })

  // "version 5" names no four-digit year, so it never gets to the browser's own parser.
  // "2024-13-01" has the form of a date but fails on its month.
  test.each(['', '  ', null, undefined, NaN, 'soon', 'version 5', '2024-13-01', {}, true])(
    '%s holds no time',
    (value) => expect(readTime(value)).toBeNull(),
  )
})

describe('texts of a time', () => {
  afterEach(() => vi.unstubAllEnvs())

  test('are in the zone of the device, and a day stays that day west of Greenwich', () => {
    vi.stubEnv('TZ', 'Asia/Shanghai')
    // Only a "T" between digits makes this function read a time without a zone as UTC; the one
    // with a space below is read as Shanghai's.
    expect(formatDateTime('2024-05-01T00:00:00')).toBe('2024-05-01 08:00:00')
    expect(formatDateTime('2024-05-01T00:00:00+08:00')).toBe('2024-05-01 00:00:00')
    expect(formatDateTime('2024-05-01T00:00:00-05:00')).toBe('2024-05-01 13:00:00')
    expect(formatDateTime('2024-05-01 09:30:00')).toBe('2024-05-01 09:30:00')
    expect(formatCardDateTime('2024-05-01T08:09:05')).toBe('2024-05-01 08:09:05')
    expect(formatCardDateTime(1714550400)).toBe('2024-05-01 16:00:00')
    vi.stubEnv('TZ', 'America/New_York')
    // Read as midnight in Shanghai, this would be noon on 30 April in New York. A day alone is
    // therefore read in the local zone.
    expect(formatDate('2024-05-01')).toBe('2024-05-01')
  })

  test('by whose clock they are, in New York', () => {
    vi.stubEnv('TZ', 'America/New_York')
    // Both are midnight UTC: the second names no zone, so its 08:00 is Shanghai's. New York is 4
    // hours behind UTC in May, hence 20:00 the day before.
    const times = ['2024-05-01T00:00:00Z', '2024-05-01 08:00']
    expect(times.map((time) => formatServiceTime(time))).toEqual(Array(2).fill('2024-05-01 08:00:00'))
    expect(times.map(formatCardDateTime)).toEqual(Array(2).fill('2024-04-30 20:00:00'))
  })

  test('keep what cannot be read and are empty for nothing', () => {
    // 0 counts as no time here, not as the start of 1970.
    expect([formatDate('soon'), formatDate(null), formatCardDateTime(''), formatDateTime(0)]).toEqual([
      'soon',
      '',
      '',
      '',
    ])
  })

  test('follow a pattern', () => {
    expect(formatTime(eightUtc, '{y}年{m}月{d}日 星期{a} {h}:{i}', 'shanghai')).toBe(
      '2024年05月01日 星期三 16:00',
    )
  })
})
