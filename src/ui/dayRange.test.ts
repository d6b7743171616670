/*
 * Checks day ranges under a fixed clock, first as functions and then through the popup. The days
 * are those of UTC+8 whatever the device's zone, so the tests compare moments, texts and the zone
 * note. The popup tests tap buttons by their text and take dates straight from the two time
 * sheets.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clockNote, parseUtc8Date, shanghaiToday, startOfDayUtc8, withClock } from '@/platform/days'
import { dayRangeBounds, daysOf, daysText, readDayRange, type DayRange } from './dayRange'
import DayRangePopup from './DayRangePopup.vue'
import TimeSheet from './TimeSheet.vue'

vi.mock('./CenterPopup.vue', () => ({
  default: { props: ['show'], template: '<div v-if="show"><slot /><slot name="foot" /></div>' },
}))
// The sheet's content isn't drawn, but both `TimeSheet` components stay mounted and can emit.
vi.mock('./Sheet.vue', () => ({ default: { template: '<i />' } }))

// Half past seven in the morning of 10 May in Shanghai.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-05-09T23:30Z') }))
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

const day = (date: string) => parseUtc8Date(`2026-05-${date}`)!

test('all the time is a range like any other, which ends today', () =>
  expect(daysText(daysOf('all'), { pattern: '{y}-{m}-{d}', between: ' ' })).toBe('2020-01-01 2026-05-10'))

test('a day begins at midnight in Shanghai', () => {
  // 1778342400000 is 16:00 UTC on 9 May, which is midnight of 10 May at UTC+8. Dates without
  // leading zeros or with slashes give null.
  expect([startOfDayUtc8(), day('10'), shanghaiToday()]).toEqual([1778342400000, 1778342400000, '2026-05-10'])
  expect(['2026-5-1', '2026/05/01', ''].map(parseUtc8Date)).toEqual([null, null, null])
})

// `end` is the midnight after the last day. '7d' counts today, so it starts at 10 - 6 = 4 May and
// ends at 11 May. A single day is written once.
test.each([
  ['today', '10', '11', '05/10'],
  ['yesterday', '09', '10', '05/09'],
  ['7d', '04', '11', '05/04-05/10'],
  [{ first: '02', last: '03' }, '02', '04', '05/02-05/03'],
] as const)('%o goes from %s to %s', (given, start, end, text) => {
  const range = typeof given === 'object' ? { first: day(given.first), last: day(given.last) } : given
  expect(dayRangeBounds(range)).toEqual({ start: day(start), end: day(end) })
  expect(daysText(daysOf(range))).toBe(text)
})

// Perth has the same offset as Shanghai, so it needs no note either.
test.each([
  ['Asia/Shanghai', ''],
  ['Australia/Perth', ''],
  ['America/New_York', 'UTC+8'],
  ['Asia/Kolkata', 'UTC+8'],
])("in %s, the days of the service are the same and bear '%s'", (zone, note) => {
  vi.stubEnv('TZ', zone)
  expect(daysText(daysOf('today'))).toBe('05/10')
  expect(clockNote()).toBe(note)
  // With an empty note, `trim` removes the space left behind. The placeholder '--' gets no note.
  expect([withClock('05-10 14:30'), withClock('--')]).toEqual([`05-10 14:30 ${note}`.trim(), '--'])
})

test('an address names a range, and any other word is the usual one', () =>
  expect(['today', '30d', 'custom', undefined].map((text) => readDayRange(text, '7d'))).toEqual([
    'today',
    '30d',
    '7d',
    '7d',
  ]))

function openPopup(range: DayRange) {
  const popup = mount(DayRangePopup, { props: { usual: '7d', modelValue: range, show: true } })
  // The text must match exactly; a missing button throws here.
  const tap = (text: string) =>
    popup
      .findAll('button')
      .find((button) => button.text() === text)!
      .trigger('click')
  // `end` 0 is the sheet of the first day, 1 that of the last.
  const pick = async (end: number, date: string) => {
    popup.findAllComponents(TimeSheet)[end]!.vm.$emit('confirm', `2026-05-${date}`)
    await popup.vm.$nextTick()
  }
  return { popup, tap, pick, chosen: () => popup.emitted('update:modelValue')?.flat() }
}

test('the popup offers the usual range beside today, and takes dates in any order', async () => {
  const { popup, tap, pick, chosen } = openPopup('today')
  // 4 May is the first day of the usual '7d', offered although 'today' is chosen.
  expect(popup.text()).toContain('2026-05-04')
  await pick(0, '08')
  await pick(1, '03')
  await tap('确认')
  expect(chosen()).toEqual([{ first: day('03'), last: day('08') }])
})

test('the same dates once more change nothing, and a reset counts once it is confirmed', async () => {
  const picked = { first: day('03'), last: day('08') }
  const again = openPopup(picked)
  await again.tap('确认')
  // `chosen` is undefined as long as nothing was emitted, so this shows that equal dates don't
  // count as a change.
  expect(again.chosen()).toBeUndefined()

  const { tap, chosen } = openPopup(picked)
  await tap('重置')
  // The reset just prepares '7d'; the popup emits it on confirming.
  expect(chosen()).toBeUndefined()
  await tap('确认')
  expect(chosen()).toEqual(['7d'])
})
