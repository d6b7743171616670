/*
 * Follows the exits and limits of a strategy from its record to what the user confirms, what a
 * start sends and what a backtest sends. The three must agree, except where a start leaves out
 * what it can't know or must not change. Further tests cover liquidation before the stop-loss,
 * defaults for what a record leaves open, and the exit mode of a backtest. No locale is chosen
 * here, and the expected texts are Chinese: 无 is the text for no exit.
 */
import { expect, test } from 'vitest'
import { backtestOf, buildBacktestPayload } from './backtest'
import { hasLateStop } from './exits'
import { readStrategy } from './form'
import { buildStartUpdate } from './payload'
import { buildStartSettingRows } from './shownSettings'
import { recordedExits } from './startExits'
import { buildStartFormFromDetail } from './startForm'

/** A strategy with this mode, and with exits at 6 and 3 percent or other ones. */
const strategy = (tp_sl_mode?: string, exits = {}) => ({
  symbol: 'ETH/USDT',
  tp_sl_mode,
  take_profit_pct: 6,
  stop_loss_pct: 3,
  ...exits,
})

const EXITS = /^(take_profit_pct|stop_loss_pct|tp_sl_mode)$/
/**
 * Keeps just the three fields of the exits, so that comparing the whole result also finds one that
 * was sent without need.
 */
const exitsOf = (body: object) =>
  Object.fromEntries(Object.entries(body).filter(([name]) => EXITS.test(name)))
const sent = (takeProfit: number, stopLoss: number, mode: string) => ({
  take_profit_pct: takeProfit,
  stop_loss_pct: stopLoss,
  tp_sl_mode: mode,
})

// One missing percentage beside a known one counts as 0, and the mode follows from that: null and
// 3 give "sl_only". The rows marked "unsent" send no exits with a start that changes nothing, but
// a backtest still gets them.
test.each([
  [strategy('both'), '6%', '3%', 'both'],
  [strategy(), '6%', '3%', 'both'],
  [strategy('stop_loss'), '无', '3%', 'sl_only'],
  [strategy('TP_ONLY'), '6%', '无', 'tp_only'],
  [strategy('none'), '无', '无', 'none'],
  [strategy('both', { take_profit_pct: null }), '无', '3%', 'sl_only'],
  [strategy(undefined, { take_profit_pct: 0, stop_loss_pct: undefined }), '无', '无', 'none'],
  [strategy('both', { locked_fields: ['stopLoss'] }), '6%', '3%', 'both'],
  // These stay as they are until the user changes an exit.
  [strategy('trailing'), '6%', '3%', 'both', 'unsent'],
  [strategy('signal'), '无', '无', 'none', 'unsent'],
  [strategy('both', { take_profit_pct: null, stop_loss_pct: null }), '无', '无', 'none', 'unsent'],
  [strategy('sl_only', { locked_fields: ['take_profit'] }), '无', '3%', 'sl_only', 'unsent'],
])(
  '%j is confirmed with a take-profit of %s and a stop-loss of %s, and starts with them',
  (record, gain, loss, mode, isUnsent = '') => {
    const { form } = buildStartFormFromDetail(record)
    const shown = buildStartSettingRows(form).map(({ value }) => value)
    expect(shown.slice(6, 8)).toEqual([gain, loss])

    // The text for no exit isn't a number, so it becomes 0, while "6%" becomes 6.
    const [takeProfit, stopLoss] = [gain, loss].map((text) => Number.parseFloat(text) || 0) as [
      number,
      number,
    ]
    const asShown = sent(takeProfit, stopLoss, mode)
    expect(exitsOf(buildStartUpdate(form, record))).toEqual(isUnsent ? {} : asShown)
    expect(exitsOf(buildBacktestPayload(backtestOf(readStrategy(record))))).toEqual(asShown)

    // Once an exit changes, both percentages and their mode go out, even for the unsent rows. A
    // strategy by signal then sends 0, 2 and "sl_only".
    const both = sent(takeProfit, 2, takeProfit ? 'both' : 'sl_only')
    expect(exitsOf(buildStartUpdate({ ...form, stopLoss: '2' }, record))).toEqual(both)
  },
)

// The stop is late if it and 0.4 for each step of leverage reach 100: 75 + 40 does at 100x, 75 + 4
// at 10x doesn't. Cross margin never counts, even at 150%.
test.each([
  ['isolated_separated', '100', '1', true],
  ['isolated_combined', '75', '100', true],
  ['isolated_separated', '75', '10', false],
  ['isolated_separated', '0', '200', false],
  ['cross_separated', '150', '10', false],
] as const)(
  'with %s margin, liquidation comes before a stop at %s %% at %sx: %s',
  (tradeMode, stopLoss, leverage, isLate) =>
    expect(hasLateStop({ tradeMode, stopLoss, leverage })).toBe(isLate),
)

const open = { symbol: 'ETH/USDT', leverage: 5, initial_margin: 20 }

/** What a start shows, and what it sends. */
const startOf = (record: object) => {
  const { form } = buildStartFormFromDetail(record)
  // The recorded exits replace those of the form, so that an unknown percentage shows as "--" and
  // not as none.
  const shown = buildStartSettingRows({ ...form, ...recordedExits(record) }).map(({ value }) => value)
  return { shown: shown.join(' | '), body: buildStartUpdate(form, record) }
}

const testOf = (record: object) => buildBacktestPayload(backtestOf(readStrategy(record)))

test('what a strategy leaves open starts with the default that shows, unless its author has locked it', () => {
  const free = startOf(open)
  expect(free.shown).toBe(
    'ETH/USDT | 15m | 5x | 多空双开 | 逐仓分仓 | 按USDT | -- | -- | 信号平仓 | 1个 | 连亏 5 次后不再开仓 | 全天候运行/全周 | 00:00 - 23:59',
  )
  // The names of these fields also serve as the locked ones below, so a field added here is
  // checked in both cases.
  const sent = {
    timeframe: '15m',
    position_mode: 'both',
    trade_mode: 'isolated_separated',
    max_positions: 1,
    max_orders_limit: 10,
    max_consecutive_losses: 5,
  }
  expect(free.body).toMatchObject({
    ...sent,
    exit_execution_mode: 'signal_close',
    run_days: '[1,2,3,4,5,6,7]',
    run_time_start: '00:00',
    run_time_end: '23:59',
  })
  expect(exitsOf(free.body)).toEqual({})

  // A locked field without a value gets no default: it shows as "--" and stays out of the body.
  // Fields that aren't locked, such as the days, still get theirs.
  const locked = startOf({ ...open, leverage: null, locked_fields: ['leverage', ...Object.keys(sent)] })
  expect(locked.shown).toBe(
    'ETH/USDT | -- | -- | -- | -- | 按USDT | -- | -- | 信号平仓 | -- | -- | -- | 全天候运行/全周 | 00:00 - 23:59',
  )
  for (const name of ['leverage', ...Object.keys(sent)]) expect(locked.body).not.toHaveProperty(name)
})

test('a stop-loss that its author has locked and keeps to himself is not replaced by none', () => {
  const record = strategy('both', { stop_loss_pct: null, locked_fields: ['stop_loss'] })
  const { form } = buildStartFormFromDetail(record)
  expect(startOf(record).shown).toContain('| 6% | -- |')
  // Without a known stop-loss no mode can be derived, so neither of the two is sent. Sending 0
  // would switch off the author's own stop.
  expect(exitsOf(buildStartUpdate(form, record))).toEqual({ take_profit_pct: 6 })
  expect(exitsOf(buildStartUpdate({ ...form, takeProfit: '9' }, record))).toEqual({ take_profit_pct: 9 })
})

test('a test of a strategy that names no limits has one position, and one order', () => {
  expect(testOf(open)).toMatchObject({
    timeframe: '15m',
    max_positions: 1,
    max_orders_limit: 1,
    run_days: '[1,2,3,4,5,6,7]',
    run_time_start: '00:00',
  })
  // A limit of 0 is a value of its own and must reach the test as it is, not give way to the
  // default of 1.
  const unlimited = { max_positions: 0, max_orders_limit: 0 }
  expect(testOf({ ...open, ...unlimited })).toMatchObject(unlimited)
})

// A backtest sends percentages, which can't express "by signal", so "exchange_tpsl" becomes
// "signal_close" there. With the mode "none" a stated exit mode stays, and a missing one depends
// on whether a percentage is above 0.
test.each([
  [{ tp_sl_mode: 'signal', exit_execution_mode: 'exchange_tpsl' }, 'signal_close'],
  [{ tp_sl_mode: 'signal' }, 'signal_close'],
  [{ tp_sl_mode: 'signal', exit_execution_mode: 'signal_reverse' }, 'signal_reverse'],
  [{ tp_sl_mode: 'none' }, 'signal_close'],
  [{ tp_sl_mode: 'none', exit_execution_mode: 'exchange_tpsl' }, 'exchange_tpsl'],
  [{}, 'exchange_tpsl'],
])('the positions of a test of %j have the mode %s', (settings, mode) => {
  const test = backtestOf(readStrategy({ ...strategy(), ...settings }))
  expect(buildBacktestPayload(test).exit_execution_mode).toBe(mode)
})
