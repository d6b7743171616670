/*
 * Checks how `countUnlisted` counts the events that only banners tell of, against a list that
 * holds just activity 7.
 */
import { expect, test } from 'vitest'
import { countUnlisted, type Entry } from './entries'

const entry = (key: string, activityId = '') => ({ key, activityId }) as Entry
const rows = [entry('activity-7', '7')]

// Banners of one activity count once, so two for 8 make 1; without an activity, each key counts.
test.each([
  ['of a listed event', [entry('banner-1', '7')], true, 0],
  ['of an event that may still come', [entry('banner-1', '8')], false, 0],
  ['twice of an event that the list lacks', [entry('banner-1', '8'), entry('banner-2', '8')], true, 1],
  ['without an event', [entry('banner-1'), entry('banner-2')], false, 2],
])('banners %s add to the count what the list lacks', (_, banners, ended, count) =>
  expect(countUnlisted(banners, { rows, ended })).toBe(count),
)
