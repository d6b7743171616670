/*
 * Checks the cards of fills and lots, mostly with one record laid over a common one. The tests
 * expect Chinese texts until the last one, which switches the locale to English and doesn't switch
 * it back. A test that expects Chinese therefore has to stand before it.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import type { BgRecordItem } from './recordCard'
import { buildFillsCard, buildLotsCard } from './tradeCards'

const lotOf = (lot: object) => buildLotsCard({ items: [lot] })!.items[0]!
/**
 * Gives three lists in a fixed order: main, figures, details. A part that the item lacks becomes
 * an empty list.
 */
const valuesOf = (item: BgRecordItem) =>
  [item.main, item.figures, item.details].map((part) => part?.map(({ value }) => value) ?? [])

/**
 * The paired fields differ on purpose of comparison: leverage 5 and 10, quantity 0.02 and 0.01. A
 * mix-up of the values at opening with the current ones would show.
 */
const OPEN = {
  lot_id: 'a',
  symbol: 'BTCUSDT',
  state: 'OPEN',
  pos_side: 'LONG',
  leverage: 5,
  current_leverage: 10,
  current_position_state: 'confirmed',
  unrealized_pnl_usdt: '1.23456',
  current_return_pct_on_margin: '5.1',
  remaining_quantity: '0.0100',
  qty: '0.02',
  open_price: '65000.50',
  mark_price: '66000',
  liquidation_price: 0,
}

// The details are empty because a liquidation price of 0 counts as none and the other fields are
// missing. The dash among the facts is the missing opening time.
test('an open lot shows what it is worth now, in whatever case its state is written', () => {
  const lot = lotOf(OPEN)
  expect(valuesOf(lot)).toEqual([['+1.2346', '+5.10%'], ['0.01', '65,000.5', '66,000'], []])
  expect(lot).toMatchObject({ title: 'BTC/USDT', state: { text: '持仓中' }, facts: ['10x', '--'] })
  expect(lot.note).toBeUndefined()
})

test.each([
  [undefined, '可能已过时'],
  ['OWNERSHIP_UNCONFIRMED', '是否属于本策略'],
])('a lot whose position is %s has no live figures, and says why', (state, why) => {
  // An explicit undefined replaces the "confirmed" of `OPEN`, so the first case has no state at
  // all and gets the general note.
  const lot = lotOf({ ...OPEN, current_position_state: state })
  expect(valuesOf(lot)[0]).toEqual(['--', '--'])
  expect(lot.note).toContain(why)
})

// Neither a net result nor a margin is given, so the realized result and the rate on the price
// move up into the main figures.
test('a closed lot shows what it has brought; what is unknown of it takes no line', () => {
  const lot = lotOf({
    ...OPEN,
    state: 'closed',
    realized_pnl: '-3',
    return_pct: '-0.5',
    close_price: '64000',
    fees: '-0.12',
    hold_minutes: 90,
    close_reason: 'STOP_LOSS',
    close_reason_source: 'margin_call',
    opened_at_ms: Date.parse('2027-01-02T03:04:05Z'),
    closed_at_ms: Date.parse('2027-01-02T04:34:05Z'),
  })
  // The quantity is the 0.02 of the whole lot, not the 0.01 that an open lot would show as
  // remaining.
  expect(valuesOf(lot).slice(0, 2)).toEqual([
    ['-3.00', '-0.50%'],
    ['0.02', '65,000.5', '64,000'],
  ])
  expect(lot.main![0]!.tone).toBe('down')
  // The fee loses its minus sign, and the times are 8 hours ahead of the UTC input. The realized
  // result is missing here because it already stands among the main figures.
  expect(valuesOf(lot)[2]).toEqual(['0.12', '2027-01-02 11:04:05', '1时30分', 'margin_call'])
  // What has closed it, and when, shows without a tap.
  expect(lot.state?.text).toBe('已平仓 · 止损')
  // A closed lot shows the leverage of 5, not the current one of 10.
  expect(lot.facts).toEqual(['5x', '平仓时间 2027-01-02 12:34:05'])
  const tags = ['manual_flatten', 'RECONCILED_UNKNOWN', ''].map(
    (close_reason) => lotOf({ state: 'closed', close_reason }).state?.text,
  )
  // "Unknown" as a reason adds nothing to the state, just like no reason.
  expect(tags).toEqual(['已平仓 · 手动', '已平仓', '已平仓'])
})

// The net result leads and the realized one moves to the details. With a margin of 100, a result
// of 2.85 gives 2.85%, which displaces the 0.95 of the service.
test('a closed lot counts as the position history does: after fees, on its margin', () => {
  const gains = { realized_pnl: '3.21', net_pnl: '2.85', return_pct: '0.21', return_pct_on_margin: '0.95' }
  const lot = lotOf({ ...OPEN, state: 'closed', ...gains })
  expect(valuesOf(lot)[0]).toEqual(['+2.85', '+0.95%'])
  expect(valuesOf(lot)[2]).toContain('+3.21')
  // A loss after fees may have been a gain on its price. Nobody needs that second rate.
  expect(valuesOf(lot)[2]).not.toContain('+0.21%')
  // With the margin, the rate is that of the result, whatever the service has reckoned.
  expect(valuesOf(lotOf({ ...OPEN, state: 'closed', ...gains, margin_usdt: 100 }))[0]).toEqual([
    '+2.85',
    '+2.85%',
  ])
})

// Closing a short has the tone "up", the reverse of holding one. The second fill doesn't say
// whether it closes, so it gets the plain side, and its realized result is a dash instead of being
// left out. A time of 0 counts as unknown.
test('a fill says what the service has said of it, and no more', () => {
  const fill = { symbol: 'ETHUSDT', pos_side: 'short', qty: '1.50', price: '3000', filled_at_ms: 0 }
  const card = buildFillsCard({ items: [{ ...fill, is_close: true, side: 'SELL' }, fill] })!
  expect(card.items[0]).toMatchObject({
    sides: [{ text: '平空', tone: 'up' }],
    facts: ['卖出', '--'],
  })
  expect(card.items[1]!.sides).toEqual([{ text: '做空', tone: 'down' }])
  expect(card.items[1]!.facts).toEqual(['--'])
  expect(valuesOf(card.items[1]!)[1]).toEqual(['--', '1.5', '3,000'])
})

// Both fills are the first of their page, so only the time can tell their keys apart.
test('a fill without an id has a key of its own on every page', () => {
  const keys = [1, 2].map((time) => buildFillsCard({ items: [{ filled_at_ms: time }] })!.items[0]!.key)
  expect(new Set(keys).size).toBe(2)
})

/**
 * Even an empty object counts as a record, so the page has three.
 */
const footOf = (page: object) => buildFillsCard({ items: [{}, {}, {}], ...page })!.foot

test('a card says how many records there are, as far as that is known', async () => {
  await applyAppLocale('en')
  expect(footOf({ total: 120 })).toBe('120 in total')
  // The flag overrules the total, even though 3 would fit the three records.
  expect(footOf({ total: 3, total_is_unknown: true })).toBeUndefined()
  expect(buildFillsCard({ items: [] })).toMatchObject({ items: [], emptyText: 'No fills yet' })
  expect(buildFillsCard({ message: 'none of your business' })).toBeNull()
})
