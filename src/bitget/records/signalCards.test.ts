/*
 * Feeds small replies to the builders of the signal and backtest cards and checks the English
 * texts that come out. Most tests send a single record and read the first item, so a reply that
 * gives no card fails at once. The texts are translated while a card is built, hence the locale is
 * set before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { buildBacktestPositionsCard, buildBacktestSignalsCard } from './backtestCards'
import { buildSignalsCard } from './signalsCard'

// Returns what `applyAppLocale` returns, so that Vitest waits if it is a promise.
beforeEach(() => applyAppLocale('en'))

const signalOf = (signal: object) => buildSignalsCard({ items: [signal] })!.items[0]!
/**
 * Leaves out the labels; a row that was dropped as unknown shows up as a shorter list.
 */
const rowsOf = (signal: object) => signalOf(signal).rows!.map(({ value }) => value)

// In the first case state and reason both read "Hold; no duplicate entry", so the reason is
// dropped. In the second, "reversed" is a known state of the engine and displaces the reason "X".
test.each([
  ['its decision, once', { decision_state: 'HOLD', decision_reason: 'hold' }, ['Hold; no duplicate entry']],
  [
    'the reason that the engine knows before that of the service',
    { decision_state: 'ADDED', decision_reason: 'X', decision_detail: { engine_state: 'reversed' } },
    ['Added according to config', 'Closed; waiting for reverse entry'],
  ],
  ['an unknown code as words', { decision_state: 'NEW_STATE_X' }, ['NEW STATE X']],
  ['nothing that it has not been told', {}, []],
])('a signal shows %s', (_, signal, rows) => expect(rowsOf(signal)).toEqual(rows))

// The signal lacks its actions, its bar time and `executed`, so the general title, a dash and "Not
// executed" stand in for them. The zeros that end "0.0100" and "1.2500" go.
test('a signal tells its fills and what the engine says of them when it is unfolded', () => {
  const fill = { is_close: false, side: 'buy', pos_side: 'long', qty: '0.0100', price: '1.2500' }
  const signal = signalOf({ my_fills: [fill], decision_detail: { engine_reason: 'as configured' } })
  expect(signal.details!.map(({ value }) => value)).toEqual(['Open Buy Long 0.01 1.25', 'as configured'])
  expect(signal).toMatchObject({ title: 'Signal', facts: ['--'], state: { text: 'Not executed' } })
})

// "OTHER" has no text of its own, so the hint of the service counts; without a hint the general
// text does.
test.each([
  [{ empty_reason: 'NO_ACTIVE_RUNNER' }, 'Signals are recorded after you start it'],
  [{ empty_reason: 'OTHER', empty_hint: 'Back soon' }, 'Back soon'],
  [{}, 'No signals'],
])('without signals, %j says "%s"', (reply, text) =>
  expect(buildSignalsCard({ items: [], ...reply })!.emptyText).toBe(text),
)

test('a backtest card shows its latest 8 records and counts all', () => {
  const items = Array.from({ length: 12 }, (_, seq) => ({ seq }))
  const card = buildBacktestPositionsCard({ items, total: 30 })!
  expect(card.items).toHaveLength(8)
  expect(card.foot).toBe('30 total · latest 8 only')
  // A total of 5 is less than the 8 records at hand, so the foot says 8.
  expect(buildBacktestPositionsCard({ items: items.slice(0, 8), total: 5 })!.foot).toBe('8 total')
  // Without records there is no backtest card, whereas `buildSignalsCard` still gives one with an
  // empty text.
  expect(buildBacktestSignalsCard({ items: [] })).toBeNull()
})

// The text "null" counts as no action, "open" says nothing of the end, and an action equal to the
// reason but for its case is said once.
test.each([
  [{ action: 'signal_exit', exit_reason: 'take_profit' }, 'Signal exit / Take profit'],
  [{ action: 'null', exit_reason: 'take_profit' }, 'Take profit'],
  [{ action: 'open', exit_reason: 'stop_loss' }, 'Stop loss'],
  [{ action: 'reverse', exit_reason: 'REVERSE' }, 'Reverse'],
])('a backtested position that ended by %j says "%s"', (row, text) =>
  expect(buildBacktestPositionsCard({ items: [row] })!.items[0]!.facts).toEqual([text]),
)

// "0.1" is a fraction here and reads +10.00%.
test('a share of the margin is a percent', () => {
  const [, roe] = buildBacktestPositionsCard({ items: [{ roe: '0.1' }] })!.items[0]!.figures!
  expect(roe).toMatchObject({ value: '+10.00%', tone: 'up' })
})

// The second code isn't in the table and warns by its prefix alone. Both sides of "long|short" get
// a tag.
test.each([
  ['ignored_add_limit', 'Adds exhausted', 'warn'],
  ['IGNORED_X', 'IGNORED X', 'warn'],
  ['custom_thing', 'custom thing', undefined],
])('a signal that was %s says "%s"', (outcome, text, tone) => {
  const [signal] = buildBacktestSignalsCard({ items: [{ outcome, direction: 'long|short' }] })!.items
  expect(signal!.state).toEqual({ text, tone })
  expect(signal!.sides!.map((side) => side.text)).toEqual(['Long', 'Short'])
})
