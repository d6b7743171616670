/*
 * Checks how the service's rows become a list of tradable pairs, and which trade modes remain for
 * a pair that can't hold long and short positions separately.
 */
import { expect, test } from 'vitest'
import {
  combinedModeOf,
  normalizeOpenSymbolOptions,
  supportsSeparatedMode,
  tradeModesOf,
} from './openSymbols'

test('the pairs to choose from come in one form, each once', () => {
  const rows = [
    'btcusdt',
    'BTC/USDT',
    { symbol: 'ethusdt', name: 'Ethereum', supports_separated_mode: false },
    { value: 'SOL/USDT' },
    '',
    null,
  ]
  const options = normalizeOpenSymbolOptions(rows)
  // 'btcusdt' and 'BTC/USDT' are one pair after normalizing, and the first row wins. Only an
  // explicit false turns separated positions off; a missing flag counts as support.
  expect(options).toEqual([
    { value: 'BTC/USDT', supportsSeparatedMode: true },
    { value: 'ETH/USDT', supportsSeparatedMode: false, name: 'Ethereum' },
    { value: 'SOL/USDT', supportsSeparatedMode: true },
  ])
  // DOGE/USDT isn't in the list, so it counts as supporting them.
  const separated = ['ETH/USDT', 'DOGE/USDT'].map((symbol) => supportsSeparatedMode(options, symbol))
  expect(separated).toEqual([false, true])
})

test('a pair without separated positions never turns isolated margin into cross margin', () => {
  const offered = tradeModesOf(false).map(({ value }) => value)
  expect(offered).toEqual(['cross_combined', 'isolated_combined'])
  // Separated modes map to the combined mode of the same margin type; combined ones stay as they
  // are.
  const modes = tradeModesOf(true).map(({ value }) => combinedModeOf(value))
  expect(modes).toEqual(['cross_combined', 'isolated_combined', 'cross_combined', 'isolated_combined'])
})
