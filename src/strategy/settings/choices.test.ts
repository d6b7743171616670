/*
 * Checks that the choices of a strategy form survive the way from the service's word to a
 * displayed text and back. The form holds texts, so the words of each choice have to match its
 * text in both languages.
 */
import { describe, expect, test } from 'vitest'
import { $tr, applyAppLocale } from '@/locale'
import {
  DIRECTIONS,
  normalizePositionMode,
  normalizeTradeMode,
  positionModeLabel,
  RUN_DAYS,
  runDaysLabel,
  toRunDaysWire,
  TRADE_MODES,
  tradeModeLabel,
  yesNoLabel,
} from './choices'

describe.each(['en', 'zh-Hans'])('in %s', (locale) => {
  test('every text that a form can hold goes back as the word that it stands for', async () => {
    await applyAppLocale(locale)
    // The order of the list matters: `both` comes first, since a text with long and short in it
    // would also match `long`.
    for (const { wire, text } of DIRECTIONS) expect(normalizePositionMode($tr(text))).toBe(wire)
    for (const { wire, text } of TRADE_MODES) expect(normalizeTradeMode($tr(text))).toBe(wire)
    for (const { wire, text, option } of RUN_DAYS)
      expect([toRunDaysWire($tr(text)), toRunDaysWire($tr(option))]).toEqual([wire, wire])
  })

  test('every word of the service has its text', async () => {
    await applyAppLocale(locale)
    for (const { wire, text } of DIRECTIONS) expect(positionModeLabel(wire)).toBe($tr(text))
    for (const { wire, text } of TRADE_MODES) expect(tradeModeLabel(wire)).toBe($tr(text))
    for (const { wire, text } of RUN_DAYS) expect(runDaysLabel(wire)).toBe($tr(text))
  })
})

test('words that differ from the usual ones', async () => {
  await applyAppLocale('en')
  expect([positionModeLabel('long_only'), positionModeLabel('hedge'), tradeModeLabel('')]).toEqual([
    'Long only',
    undefined,
    undefined,
  ])
  // Empty input gets a default, while an unknown direction goes on in lower case.
  expect([normalizePositionMode(''), normalizePositionMode('Hedge'), normalizeTradeMode('')]).toEqual([
    'both',
    'hedge',
    'isolated_separated',
  ])
  expect([yesNoLabel(0), yesNoLabel('开启'), yesNoLabel('maybe'), yesNoLabel('')]).toEqual([
    'No',
    'Yes',
    undefined,
    undefined,
  ])
})

// Sorting turns 5 to 1 into the weekdays, which travel as a text; [2,4] matches no choice and
// travels as JSON.
test.each([
  ['[5, 4, 3, 2, 1]', '[1,2,3,4,5]'],
  [[1, 2, 3, 4, 5, 6, 7], '[1,2,3,4,5,6,7]'],
  ['[2,4]', '[2,4]'],
  [[6, 7], '[6,7]'],
])('the days %j reach the service again after a form held them', (days, wire) =>
  expect(toRunDaysWire(runDaysLabel(days))).toBe(wire),
)
