/*
 * Checks which differences between two reads of an instance count as a change to what the user has
 * seen. The rows come from one sample record and go through `readInstance`, so a case names only
 * what it changes.
 */
import { expect, test } from 'vitest'
import { actions, record } from '../config/sampleRecord'
import { readInstance } from './instance'
import { tradesAsSeen } from './tradesAsSeen'

const sized = { sizing_mode: 'margin', sizing_percent: null, fixed_margin_usdt: '300' }
const row = (more: object = {}) => ({ instance_id: 'i1', credential_id: 61, ...record(sized), ...more })
const exits = (params: object) =>
  actions({ exit: { rules: ['take_profit_margin', 'stop_loss_margin'], params } })

test.each([
  ['ten times as much', { fixed_margin_usdt: '3000' }, false],
  ['as many coins as there were USDT', { sizing_mode: 'quantity', fixed_qty: '300' }, false],
  ['another leverage', { leverage: 50 }, false],
  ['another coin', { symbol: 'ETHUSDT' }, false],
  ['another account', { credential_id: 62 }, false],
  ['no limit any more', { max_total_exposure: null }, false],
  ['a later stop', { position_actions: exits({ stop_loss_margin_ratio: '0.9' }) }, false],
  ['the same, written otherwise', { leverage: '20.0', fixed_margin_usdt: 300, symbol: 'btcusdt' }, true],
  [
    'other figures',
    { updated_at_ms: 2, note: 'Night', status: 'enabled', positions: { margin_usdt: '40' } },
    true,
  ],
])('an instance with %s', (_, change, isSame) => {
  const seen = readInstance(row({ max_total_exposure: '500', updated_at_ms: 1 }))
  // `change` is spread last, so it can replace the limit, as the `null` case does. Where true is
  // expected, '500' meets '500.00', and the two must count as equal.
  const now = readInstance(row({ max_total_exposure: '500.00', ...change }))
  expect(tradesAsSeen(now, seen)).toBe(isSame)
})

test('what a row leaves out does not count, but what it has beside its record does', () => {
  // This row has no limit and no account, and without `position_actions` the exits aren't compared
  // either. Leverage and symbol still are, so 20 against 50 is a difference.
  const bare = { instance_id: 'i1', leverage: 20, symbol: 'BTCUSDT', instance: { status: 'paused' } }
  const seen = readInstance(bare)
  expect(tradesAsSeen(readInstance(row()), seen)).toBe(true)
  expect(tradesAsSeen(readInstance(row({ leverage: 50 })), seen)).toBe(false)
})
