/*
 * Checks how much entriesOf puts into each step, under a cap and as shares of an account.
 */
import { expect, test } from 'vitest'
import { MARTINGALE } from '../data/grids.ts'
import { entriesOf } from './martingale.ts'

// The steps add up to 50 + 75 + 110 + 160 = 395, so a cap of 395 just fits, and 394 leaves nothing
// at all.
test.each([
  [null, [50, 75, 110, 160]],
  [395, [50, 75, 110, 160]],
  [394, [0, 0, 0, 0]],
])('with a cap of %s USDT, a martingale puts in %j', (max_total_cost_usdt, entries) =>
  expect(
    entriesOf({ engine: 'martingale', martingale_config: { ...MARTINGALE, max_total_cost_usdt } }),
  ).toEqual(entries),
)

test('shares are those of the account, not of a usual one', () => {
  const funding = { mode: 'account_percentage' }
  const settings = {
    engine: 'martingale',
    martingale_config: { ...MARTINGALE, funding, batch_generation: { costs: [1, 2.5] } },
  }
  // 1% of 1000 is 10, and 2.5% is 25.
  expect(entriesOf(settings, 1000)).toEqual([10, 25])
})
