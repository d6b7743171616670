/*
 * Lays some changes over the default start form and checks which texts describe the difference.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { DEFAULT_START_FORM } from '@/strategy/settings/startForm'
import { changedSettings } from './changedSettings'

// In percent mode the text comes from `percent`: 25 shows, the amount 81.2 doesn't.
test.each([
  [{}, []],
  [
    { leverage: '50', order: { mode: 'quote', amount: '300', percent: '' } },
    ['Leverage 50x', '300 USDT per order'],
  ],
  [{ order: { mode: 'contracts', amount: '20', percent: '' } }, ['20 contracts per order']],
  [{ order: { mode: 'percent', amount: '81.2', percent: '25' } }, ['25% per order']],
  // An empty field says nothing.
  [{ leverage: '', stopLoss: '0' }, ['Stop-loss ROE None']],
] as const)('the changes %j read %j', async (changes, texts) => {
  await applyAppLocale('en')
  // The spread replaces `order` as a whole, so a changed order has to give all its fields.
  expect(changedSettings(DEFAULT_START_FORM, { ...DEFAULT_START_FORM, ...changes })).toEqual(texts)
})
