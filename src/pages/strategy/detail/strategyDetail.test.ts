/*
 * Checks how a raw reply becomes the data of a strategy's page, mostly through the texts that a
 * user would see. Short records go through the real reading and formatting, so a change in either
 * can break the expected lists. Those lists also fix the order of the figures.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import type { Figure } from '@/ui/FigureGrid.vue'
import { performanceFigures } from './performance'
import { liveFigures, readStrategyDetail } from './strategyDetail'

// The expected texts are in English, and labels are translated while a record is read, so the
// language must be set first.
beforeAll(() => applyAppLocale('en'))

const read = (row: object) => readStrategyDetail({ code: 0, data: row }, '7')!
const valuesOf = (figures: readonly Figure[]) => figures.map(({ value }) => value)

test.each([{ code: 0 }, { code: 0, data: null }, { code: 0, data: {} }, { data: [] }])(
  'a reply without a strategy is none: %j',
  (reply) => expect(readStrategyDetail(reply, '7')).toBeUndefined(),
)

test('what nobody knows is left out, and a limit for losses is no figure', () => {
  // A limit for losses in the record is a setting for when to stop; only the metrics can say how
  // many losses there were.
  const detail = read({ name: 'New', max_consecutive_losses: 5 })
  // The record has no id, so the one that was asked for takes its place.
  expect(detail.card.id).toBe('7')
  expect(detail.isFavorite).toBeNull()
  const { performance, backtest, defaults, steps, optimization } = detail
  expect([
    ...performanceFigures(performance),
    ...liveFigures(detail),
    ...backtest,
    ...defaults,
    ...steps,
  ]).toEqual([])
  expect(optimization).toBeNull()
})

// The total return is in both places and the metrics' 12.5 wins; the total gain is only in the
// record and is taken from there.
test('figures of the metrics come before those of the record, and a drawdown has no sign', () => {
  const { performance } = read({
    name: 'A',
    total_return: 3,
    total_realized_pnl: -1234.5,
    metrics: { total_return: 12.5, max_drawdown: '-18.4', max_consecutive_losses: 3 },
  })
  expect(valuesOf(performanceFigures(performance))).toEqual(['+12.50%', '-1,234.50', '18.40%', '3'])
})

const ladder = { engine: 'martingale', symbol: 'ETH/USDT', leverage: 5, martingale_config: {} }
/**
 * The leverage of 20 and the take profit are there to be ignored: the grid's own symbol gives
 * BTC/USDT at 5x.
 */
const grid = {
  ...ladder,
  take_profit_pct: 3,
  tp_sl_mode: 'both',
  leverage: 20,
  martingale_config: {
    execution_model: 'range_grid_v1',
    account: { margin_limit: '600', daily_loss_limit: '60.5' },
    symbols: { BTCUSDT: { leverage: 5 } },
  },
}

// The last list holds only what differs from the first. The take profit of 9 is the same in both,
// so it is missing there, while the stop loss shows 2% against "None".
test.each<[string, object, string[], string[]]>([
  [
    'its own settings, and in what its backtest differed',
    {
      symbol: 'ETHUSDT',
      timeframe: '1h',
      leverage: 20,
      position_mode: 'long',
      trade_mode: 'isolated',
      order_quantity_percent: 10,
      take_profit_pct: 9,
      stop_loss_pct: 3,
      tp_sl_mode: 'take_profit',
      exit_execution_mode: 'signal_close',
      backtest_config: { timeframe: '1h', leverage: 3, initial_margin: 20, takeProfitPct: 9, stopLossPct: 2 },
    },
    ['ETH/USDT', '1h', '20x', 'Long only', 'Isolated', 'By Percentage', '10%', '9%', 'None', 'Signal Close'],
    ['3x', 'By USDT', '20 USDT', '2%'],
  ],
  ['a martingale has steps in place of one order size', ladder, ['ETH/USDT', '--', '5x', '--', '--'], []],
  ['a range grid has limits of its own', grid, ['BTC/USDT', '5x', '600 USDT', '60.5 USDT'], []],
])('a strategy trades by what a start reads: %s', (_, row, defaults, backtest) => {
  const detail = read({ name: 'A', ...row })
  expect([valuesOf(detail.defaults), valuesOf(detail.backtest)]).toEqual([defaults, backtest])
})

const backtestOf = (backtest_config: object) => valuesOf(read({ name: 'A', backtest_config }).backtest)

test('the backtest names its days, else its candles, and its money', () => {
  // 500 candles of 15 minutes are 7,500 minutes, a little over 5 days.
  expect(backtestOf({ kline_count: 500, timeframe: '15m', init_cash: 1000 })).toEqual(['5d', '1,000 USDT'])
  // A tick has no fixed length, so no days can be worked out and the number of candles shows.
  expect(backtestOf({ kline_count: 500, timeframe: 'tick' })).toEqual(['Last 500 bars'])
})

test('at most six results of an optimisation show, with the settings that each names', () => {
  // Eight results, so that the limit of six has something to cut.
  const top = Array.from({ length: 8 }, (_, i) => ({
    rank: i + 1,
    config: { take_profit_pct: 5, leverage: 10 },
  }))
  const { results, tested } = read({ name: 'A', optimization_summary: { top } }).optimization!
  expect([results.length, results[0]!.settings, tested]).toEqual([6, 'TP 5%  10x', 0])
})
