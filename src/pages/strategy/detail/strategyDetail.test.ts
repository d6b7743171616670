import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import type { Figure } from '@/ui/FigureGrid.vue'
import { performanceFigures } from './performance'
import { liveFigures, readStrategyDetail } from './strategyDetail'

beforeAll(() => applyAppLocale('en'))

const read = (row: object) => readStrategyDetail({ code: 0, data: row }, '7')!
const valuesOf = (figures: readonly Figure[]) => figures.map(({ value }) => value)

test.each([{ code: 0 }, { code: 0, data: null }, { code: 0, data: {} }, { data: [] }])(
  'a reply without a strategy is none: %j',
  (reply) => expect(readStrategyDetail(reply, '7')).toBeUndefined(),
)

test('what nobody knows is left out, and a limit for losses is no figure', () => {
  const detail = read({ name: 'New', max_consecutive_losses: 5 })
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

test('figures of the metrics come before those of the record, and a drawdown has no sign', () => {
  const { performance } = read({
    name: 'A',
    total_return: 3,
    total_realized_pnl: -1234.5,
    metrics: { total_return: 12.5, max_drawdown: '-18.4', max_consecutive_losses: 3 },
  })
  expect(valuesOf(performanceFigures(performance))).toEqual(['+12.50%', '-1,234.50', '18.40%', '3'])
})

test.each<[string, object, string[]]>([
  [
    'those of the backtest first',
    {
      symbol: 'ETH/USDT',
      leverage: 5,
      take_profit_pct: 9,
      stop_loss_pct: 0.333,
      backtest_config: {
        symbol: 'BTCUSDT',
        timeframe: '15m',
        takeProfitPct: 2,
        position_mode: 'long',
        trade_mode: 'isolated',
        order_input_mode: 'quantity',
        order_quantity_unit: 'contracts',
        order_quantity_value: 50,
      },
    },
    ['BTC/USDT', '15m', '5x', 'Long only · Isolated', 'By Contracts', '50', '2%', '0.33%'],
  ],
  [
    'a share of the balance whatever else is named',
    { backtest_config: { order_quantity_percent: 25, initial_margin: 80 } },
    ['--', '--', '--', '--', 'By Percentage', '25%', '--', '--'],
  ],
  [
    'a martingale has steps in place of one order size',
    { engine: 'martingale', martingale_config: {}, backtest_config: { leverage: 5, initial_margin: 100 } },
    ['--', '--', '5x', '--'],
  ],
])('default settings: %s', (_, row, values) =>
  expect(valuesOf(read({ name: 'A', ...row }).defaults)).toEqual(values),
)

const backtestOf = (backtest_config: object) => valuesOf(read({ name: 'A', backtest_config }).backtest)

test('the backtest names its days, else its candles, and its money', () => {
  expect(backtestOf({ kline_count: 500, timeframe: '15m', init_cash: 1000 })).toEqual(['5d', '1,000 USDT'])
  expect(backtestOf({ kline_count: 500, timeframe: 'tick' })).toEqual(['Last 500 bars'])
})

test('at most six results of an optimisation show, with the settings that each names', () => {
  const top = Array.from({ length: 8 }, (_, i) => ({
    rank: i + 1,
    config: { take_profit_pct: 5, leverage: 10 },
  }))
  const { results, tested } = read({ name: 'A', optimization_summary: { top } }).optimization!
  expect([results.length, results[0]!.settings, tested]).toEqual([6, 'TP 5%  10x', 0])
})
