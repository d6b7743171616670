/*
 * Checks that stored texts and lists of days are turned into the codes of the options, and that a
 * word no option covers survives unchanged. Labels are translated first and then read back, so the
 * word lists are tested against the real texts of both locales.
 */
import { describe, expect, test } from 'vitest'
import { $tr, applyAppLocale } from '@/locale'
import { DIRECTIONS, labelOf, readOption, readRunDays, RUN_DAYS, TRADE_MODES } from './options'

describe.each(['en', 'zh-Hans'])('in %s', (locale) => {
  test('every text that an earlier version has kept leads back to its code', async () => {
    await applyAppLocale(locale)
    // The order of the options matters here: a text with both "long" and "short" also matches the
    // plain long option, so `both` has to be found first.
    for (const options of [DIRECTIONS, TRADE_MODES])
      for (const { value, label } of options) expect(readOption(options, $tr(label))).toBe(value)
    // Paired with `RUN_DAYS` by position: whole week, workdays, Monday.
    const shortNames = ['api_adapters_api_text38', 'api_adapters_api_text39', 'api_adapters_api_text40']
    for (const [at, { value, label }] of RUN_DAYS.entries())
      expect([readRunDays($tr(label)), readRunDays($tr(shortNames[at]))]).toEqual([value, value])
  })
})

test('what no option covers stays as it came, and shows as it is', () => {
  // "long_only" lacks "short", so it passes over `both` and ends at `long`.
  expect([readOption(DIRECTIONS, 'long_only'), readOption(DIRECTIONS, '')]).toEqual(['long', undefined])
  expect(readOption(TRADE_MODES, 'Portfolio')).toBe('Portfolio')
  expect(labelOf(TRADE_MODES, 'Portfolio')).toBe('Portfolio')
  expect(labelOf(TRADE_MODES, 'cross_combined')).toBe('strategy_trade_mode_cross_combined')
})

// Lists are sorted only to find a preset. One without a preset, such as [2,4], is kept as its own
// JSON, and text that is no list is read as a word.
test.each([
  ['[5, 4, 3, 2, 1]', '[1,2,3,4,5]'],
  [[1, 2, 3, 4, 5, 6, 7], '[1,2,3,4,5,6,7]'],
  ['[2,4]', '[2,4]'],
  [[6, 7], '[6,7]'],
  ['weekend', 'weekend'],
])('the days %j are kept as %j', (days, kept) => expect(readRunDays(days)).toBe(kept))
