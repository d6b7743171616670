/*
 * Checks which trade mode a start form gets for a pair without separated positions, and which
 * reason an unusable number of contracts is refused with.
 */
import { expect, test } from 'vitest'
import { $tr } from '@/locale'
import { buildStartFormFromDetail, DEFAULT_START_FORM, validateStartForm } from './startForm'

// Without a lock, a missing mode first gets the separated default and then becomes combined. A
// lock keeps the recorded mode, or leaves it empty if there is none.
test.each([
  [{ trade_mode: 'isolated_separated' }, 'isolated_combined'],
  [{ trade_mode: 'cross_separated' }, 'cross_combined'],
  [{ trade_mode: 'isolated_separated', locked_fields: ['trade_mode'] }, 'isolated_separated'],
  [{ trade_mode: null }, 'isolated_combined'],
  [{ trade_mode: null, locked_fields: ['trade_mode'] }, ''],
])('on a pair that takes only combined positions, %j starts as "%s"', (settings, mode) => {
  const pairs = [{ value: 'TIA/USDT', supportsSeparatedMode: false }]
  // The record writes the pair without a slash, so it must be normalized before it can be found in
  // `pairs`.
  const { form } = buildStartFormFromDetail({ symbol: 'TIAUSDT', ...settings }, '', pairs)
  expect(form.tradeMode).toBe(mode)
})

// An empty amount gets the general text, 50.4 the reason of the rule itself.
test.each([
  ['', 'strategy_backtest_pages_text54'],
  ['50.4', 'strategy_field_whole_contracts'],
])('a start by "%s" contracts is refused with its reason', (amount, reason) => {
  const order = { mode: 'contracts', amount, percent: '' } as const
  expect(validateStartForm({ ...DEFAULT_START_FORM, order })).toBe($tr(reason))
})
