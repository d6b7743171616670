import { expect, test } from 'vitest'
import { buildStartFormFromDetail } from './startForm'

test.each([
  [{ trade_mode: 'isolated_separated' }, 'isolated_combined'],
  [{ trade_mode: 'cross_separated' }, 'cross_combined'],
  [{ trade_mode: 'isolated_separated', locked_fields: ['trade_mode'] }, 'isolated_separated'],
  [{ trade_mode: null }, ''],
])('on a pair that takes only combined positions, %j starts as "%s"', (settings, mode) => {
  const pairs = [{ value: 'TIA/USDT', supportsSeparatedMode: false }]
  const { form } = buildStartFormFromDetail({ symbol: 'TIAUSDT', ...settings }, '', pairs)
  expect(form.tradeMode).toBe(mode)
})
