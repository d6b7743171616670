/*
 * Compares two readings of one instance and checks which label keys come back for the settings
 * that differ. Each case of the table lays its change over the same base row, so a key in the
 * result comes from that change alone. The last test compares full rows with a sparse one.
 */
import { expect, test } from 'vitest'
import { actions, record } from '../config/sampleRecord'
import { differingLabels } from './differingLabels'
import { readInstance } from './instance'

const sized = { sizing_mode: 'margin', sizing_percent: null, fixed_margin_usdt: '300' }
const row = (more: object = {}) => ({ instance_id: 'i1', credential_id: 61, ...record(sized), ...more })
const exits = (params: object) =>
  actions({ exit: { rules: ['take_profit_margin', 'stop_loss_margin'], params } })
const opening = (params: object) => actions({ position: { mode: 'one_way', params } })
const SIZE = 'mine_index_pages_bitgetStrategySize'
const STOP = 'mine_index_pages_bitgetStopLossRatio'

test.each([
  ['ten times as much', { fixed_margin_usdt: '3000' }, [SIZE]],
  ['as many coins as there were USDT', { sizing_mode: 'quantity', fixed_qty: '300' }, [SIZE]],
  ['another leverage', { leverage: 50 }, ['strategy_index_pages_text125']],
  ['another coin', { symbol: 'ETHUSDT' }, ['strategy_index_pages_text123']],
  ['another account', { credential_id: 62 }, ['mine_index_pages_bitgetInstanceCredential']],
  ['no limit any more', { max_total_exposure: null }, ['mine_index_pages_bitgetStrategyMaxExposure']],
  [
    'a later stop',
    { position_actions: exits({ take_profit_margin_ratio: '0.80', stop_loss_margin_ratio: '0.9' }) },
    [STOP],
  ],
  [
    'only shorts, by day',
    {
      position_actions: opening({
        entry_direction: 'short_only',
        opening_start: '09:00',
        opening_end: '17:00',
      }),
    },
    ['bg_form_entry_direction', 'bg_form_opening_hours'],
  ],
  ['the same, written otherwise', { leverage: '20.0', fixed_margin_usdt: 300, symbol: 'btcusdt' }, []],
  [
    'other figures',
    { updated_at_ms: 2, note: 'Night', status: 'enabled', positions: { margin_usdt: '40' } },
    [],
  ],
])('an instance with %s', (_, change, names) => {
  const seen = readInstance(row({ max_total_exposure: '500', updated_at_ms: 1 }))
  // 500.00 here and 500 above are one amount. If they were compared as text, the exposure label
  // would turn up in cases that change something else.
  const now = readInstance(row({ max_total_exposure: '500.00', ...change }))
  expect(differingLabels(now, seen)).toEqual(names)
})

test('what a row leaves out does not count, but what it has beside its record does', () => {
  // The nested instance becomes the record, which then holds the status alone. The leverage and
  // the symbol reach the comparison through the fields that readInstance makes of the whole row.
  const bare = { instance_id: 'i1', leverage: 20, symbol: 'BTCUSDT', instance: { status: 'paused' } }
  const seen = readInstance(bare)
  expect(differingLabels(readInstance(row()), seen)).toEqual([])
  // 50 against 20 gives one label; the size that the sparse row lacks is taken from the newer one
  // and so is equal.
  expect(differingLabels(readInstance(row({ leverage: 50 })), seen)).toHaveLength(1)
})
