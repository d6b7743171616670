/*
 * Checks that changes told after expectCards was called are laid over the cards of the older list,
 * matched by id, while the leverage of the test stays.
 */
import { expect, test } from 'vitest'
import { normalizeStrategyCard } from './card'
import { expectCards, tellStrategyChange } from './strategyChanges'

const row = {
  id: 7,
  symbol: 'BTC/USDT',
  leverage: 3,
  order_quantity_value: 100,
  status: 'active',
  backtest_config: { init_cash: 1000 },
}

test('a list that was asked for before an edit and a pause shows both, and no other card changes', () => {
  const upToDate = expectCards()
  tellStrategyChange({ id: '7', saved: { leverage: 5 } })
  tellStrategyChange({ id: '7', status: 'paused' })
  // Saved fields add up: the leverage of 5 from the first edit outlasts this one.
  tellStrategyChange({ id: '7', saved: { order_quantity_value: 200 } })
  const [own, other] = upToDate([row, { ...row, id: 8 }].map((it) => normalizeStrategyCard(it)))
  expect(own).toMatchObject({
    leverage: '5x',
    testedLeverage: '3x',
    runtime: { status: 'paused' },
    userRunStatus: 'paused',
    // A start compares the strategy with this.
    row: { leverage: 5, order_quantity_value: 200 },
  })
  expect(other).toEqual(normalizeStrategyCard({ ...row, id: 8 }))
  // Asked for after the changes, this list comes back as it was.
  expect(expectCards()([own!])).toEqual([own])
})
