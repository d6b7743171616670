/*
 * Checks how raw rows of the service become activities and banners, and how the clock turns their
 * times into a status and a countdown. Rows go through the normalizers with different field names
 * and time formats, while `statusNow` and `countdownParts` get plain numbers and a fixed now.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeActivity, normalizeActivityList } from './activity'
import { normalizeBanner } from './banner'
import { countdownParts, statusNow } from './status'

beforeAll(() => applyAppLocale('en'))

const HOUR = 3600
/**
 * In seconds, like `HOUR`; the normalized `endAt` further down is in milliseconds.
 */
const now = Math.floor(Date.now() / 1000)

// The last row has an end but no start, and a banner then has no status, even though the end is
// still ahead.
test.each([
  [{ start_time: now - HOUR, end_time: now + HOUR }, 'ongoing', 'Live'],
  [{ start_time: now + HOUR, end_time: now + 2 * HOUR }, 'upcoming', 'Soon'],
  [{ startDate: now - 2 * HOUR, endDate: now - HOUR }, 'ended', 'Ended'],
  [{ start_time: now - HOUR }, 'ongoing', 'Live'],
  [{ end_time: now + HOUR }, '', 'Unknown status'],
])('a banner with %j is "%s"', (row, status, statusText) =>
  expect(normalizeBanner(row)).toMatchObject({ status, statusText }),
)

// Each row is asked at 5, 15 and 25. A start lets the clock overrule the service's "ended"; an
// `endAt` of 0 means no end. With only an end, the service's word, or "ongoing", holds until 20
// has passed.
test.each([
  [{ startAt: 10, endAt: 20, status: 'ended' }, ['upcoming', 'ongoing', 'ended']],
  [{ startAt: 10, endAt: 0, status: '' }, ['upcoming', 'ongoing', 'ongoing']],
  [{ startAt: 0, endAt: 20, status: 'upcoming' }, ['upcoming', 'upcoming', 'ended']],
  [{ startAt: 0, endAt: 20, status: '' }, ['ongoing', 'ongoing', 'ended']],
  [{ startAt: 0, endAt: 0, status: 'ended' }, ['ended', 'ended', 'ended']],
] as const)('the clock tells the status of %j, and the service where it has no start', (times, statuses) =>
  expect([5, 15, 25].map((now) => statusNow(times, now))).toEqual(statuses),
)

test('a banner is dated by the local day of its moment in UTC, or by the day it names', () => {
  // Eight hours ahead of UTC, so 20:00 on 1 March is 04:00 on 2 March.
  vi.stubEnv('TZ', 'Asia/Shanghai')
  expect(normalizeBanner({ published_at: '2026-03-01 20:00:00' }).date).toBe('2026-03-02')
  expect(normalizeBanner({ date: '2026-03-01' }).date).toBe('2026-03-01')
})

test('a banner without an activity has no id for one', () => {
  const banner = normalizeBanner({ data: { banner_id: 4, activity_id: 'null' } })
  expect(banner).toMatchObject({ id: '4', activityId: '' })
})

// Applies to the tests above as well, so a stubbed time zone doesn't leak into the next one.
afterEach(() => vi.unstubAllEnvs())

test.each(['2024-05-01 10:00', '2024-05-01T10:00:00', '2024-05-01T18:00+08:00'])(
  'an activity that ends at %s ends at ten in UTC, in its text, its countdown and its banner',
  (time) => {
    vi.stubEnv('TZ', 'Asia/Shanghai')
    // Months count from zero here, so 4 is May.
    const endAt = Date.UTC(2024, 4, 1, 10)
    expect(normalizeActivity({ end_date: time })).toMatchObject({ endAt, endDateText: '2024-05-01 18:00:00' })
    expect(normalizeBanner({ end_time: time }).endAt).toBe(endAt)
  },
)

test.each([
  [
    { apply_status: '', applied: 1 },
    { isApplied: true, applyStatus: 'applied' },
  ],
  [
    { rejected: true, reject_reason: ' Late ' },
    { isApplied: false, applyStatus: 'rejected', applyRejectReason: 'Late' },
  ],
  [{}, { isApplied: false, applyStatus: '', ctaText: 'View activity', statusText: 'Unknown status' }],
  [
    { status: 'Finished', country: 'SG', address: 'Pier 1' },
    { statusText: 'Ended', location: 'SG · Pier 1' },
  ],
])('an activity with %j has %j', (row, fields) => expect(normalizeActivity(row)).toMatchObject(fields))

test('rows that are no records are left out', () =>
  expect(normalizeActivityList([{ id: 1 }, null])).toHaveLength(1))

test('a countdown ends at zero', () => {
  // 90061 seconds are 86400 + 3600 + 60 + 1, one of each part. Days may grow past two digits, and
  // an end before now counts as zero.
  expect(countdownParts(90061_000, 0)).toEqual(['01', '01', '01', '01'])
  expect(countdownParts(120 * 86400_000, 0)[0]).toBe('120')
  expect(countdownParts(5, 10)).toEqual(['00', '00', '00', '00'])
})
