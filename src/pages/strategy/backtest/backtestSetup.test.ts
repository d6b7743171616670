/*
 * Builds the setup of a test from a strategy's raw detail and the settings of its last run, and
 * checks which of the two wins for each field. The resulting forms also go through backtestRules,
 * to show that a fresh setup passes and which field a change breaks. Locks, coins and martingales
 * are the cases where the last run doesn't simply win.
 */
import { expect, test } from 'vitest'
import type { BacktestForm } from '@/strategy/settings/backtest'
import { buildBacktestSetup } from './backtestSetup'
import { backtestRules } from './backtestRules'

const detail = {
  name: 'Trend',
  symbol: 'ETHUSDT',
  leverage: 5,
  take_profit_pct: 3,
  stop_loss_pct: 4,
  order_quantity_percent: 20,
  initial_margin: 80,
  max_consecutive_losses: 5,
  locked_fields: ['leverage'],
}

/**
 * An amount counted in coins, as a last run would hold it.
 */
const order = (amount: string) => ({ mode: 'base' as const, amount, percent: '' })

/**
 * Runs all the rules and joins the names of the fields that fail, so "" means a valid form. Unless
 * told otherwise, the form also stands for the strategy's own settings.
 */
const wrongFields = (form: BacktestForm, own = form) =>
  Object.entries(backtestRules(form, () => own))
    .flatMap(([field, rule]) => (rule() ? field : []))
    .join()

test('the last run counts before the strategy, but not where its author has locked a field', () => {
  const { name, form } = buildBacktestSetup(detail, { leverage: '20', stopLoss: '2', klineCount: '900' }, '')
  expect(name).toBe('Trend')
  // The locked leverage stays at 5 despite the 20 of the last run, while the open stop loss takes
  // its 2 over the strategy's 4.
  expect(form).toMatchObject({ symbol: 'ETH/USDT', leverage: '5', stopLoss: '2', klineCount: '900' })
})

test('whoever tests a strategy can choose what its author has locked for trading: coin and limit of losses', () => {
  const locked_fields = ['symbol', 'max_consecutive_losses', 'stop_loss_pct']
  const last = { symbol: 'BTCUSDT', maxLossStreak: '9', stopLoss: '2' }
  const { form, locks } = buildBacktestSetup({ ...detail, locked_fields }, last, '')
  expect(locks).toMatchObject({ symbol: false, maxLossStreak: false, stopLoss: true })
  expect(form).toMatchObject({ symbol: 'BTC/USDT', maxLossStreak: '9', stopLoss: '4' })
})

test('settings that the strategy has changed since its last run are named', () => {
  const last = { leverage: '20', stopLoss: '2', takeProfit: '3', klineCount: '900' }
  const { changed, own } = buildBacktestSetup({ ...detail, locked_fields: [] }, last, '')
  // The take profit is 3 on both sides, and the number of klines belongs to the tested range,
  // which is not compared.
  expect(changed).toEqual(['leverage', 'stopLoss'])
  expect(own).toMatchObject({ leverage: '5', stopLoss: '4' })
})

// In the first case the last run brings a coin but no amount, so coin and amount both go back to
// the strategy's. In the second they come together and stay. In the third the locked amount locks
// its coin too, so nothing is taken over.
test.each([
  ['of another coin', { symbol: 'BTCUSDT' }, ['ETH/USDT', '0.5']],
  ['with its amount', { symbol: 'BTCUSDT', order: order('0.01') }, ['BTC/USDT', '0.01']],
  [
    'whose amount is locked since',
    { symbol: 'BTCUSDT', order: order('0.01') },
    ['ETH/USDT', '0.5'],
    ['order_quantity'],
  ],
])(
  'a last run %s never puts an amount in coins beside another coin',
  (_, last, shown, locked_fields = []) => {
    const inCoins = { order_input_mode: 'quantity', order_quantity_unit: 'base', order_quantity_value: 0.5 }
    const { form } = buildBacktestSetup({ symbol: 'ETH/USDT', ...inCoins, locked_fields }, last, '')
    expect([form.symbol, form.order.amount]).toEqual(shown)
  },
)

test('a martingale is tested as it is, over the range of its last run', () => {
  const ladder = { ...detail, locked_fields: [], engine: 'martingale', martingale_config: {} }
  const { form, changed } = buildBacktestSetup(ladder, { leverage: '20', klineCount: '900' }, '')
  // Only the tested range comes from the last run, so no setting can differ.
  expect([form.leverage, form.klineCount, changed]).toEqual(['5', '900', []])
})

test('a share of the balance comes in as an amount, and one is needed', () => {
  const { form } = buildBacktestSetup(detail, {}, '')
  // The amount is the initial margin of 80, not something worked out from the 20 percent. Without
  // that margin the amount is missing, and the order fails.
  expect(form.order).toEqual({ mode: 'quote', amount: '80', percent: '' })
  expect(wrongFields(form)).toBe('')
  expect(wrongFields(buildBacktestSetup({ ...detail, initial_margin: null }, {}, '').form)).toBe('order')
})

// A range that ends where it starts is wrong only when testing by time, and then the number of
// klines may be empty. Trading hours may run past midnight, but not start and end at the same
// minute.
test.each([
  [{ initCash: '9.99' }, 'initCash'],
  [{ initCash: '10' }, ''],
  [{ klineCount: '0' }, 'klineCount'],
  [{ backtestStart: 5, backtestEnd: 5 }, ''],
  [{ backtestMode: 'time', klineCount: '', backtestStart: 5, backtestEnd: 5 }, 'timeRange'],
  [{ backtestMode: 'time', klineCount: '', backtestStart: 5, backtestEnd: 6 }, ''],
  [{ startTime: '08:45', endTime: '08:45' }, 'runTime'],
  [{ startTime: '22:00', endTime: '06:00' }, ''],
  [{ maxLossStreak: '0' }, 'maxLossStreak'],
] as const)('with %o, "%s" is wrong', (changes, wrong) => {
  const { form } = buildBacktestSetup(detail, {}, '')
  // The unchanged form is passed as the strategy's own, so that a limit of "0" is judged against a
  // strategy that has 5.
  expect(wrongFields({ ...form, ...changes }, form)).toBe(wrong)
})

test('a strategy without a limit is tested without one', () => {
  const { form } = buildBacktestSetup({ ...detail, max_consecutive_losses: 0 }, {}, '')
  // Here "0" passes, because the strategy itself has no limit.
  expect(form.maxLossStreak).toBe('0')
  expect(wrongFields(form)).toBe('')
})
