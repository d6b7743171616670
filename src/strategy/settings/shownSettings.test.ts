/*
 * Checks the rows of settings that a user reads before starting a strategy, and the summary of a
 * martingale. Most tests compare just the values, some of them by position, so the order of the
 * rows matters too.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { readStrategy } from './form'
import { readRunDays } from './options'
import { buildMartingaleSummary, buildStartSettingRows } from './shownSettings'

const textsOf = (rows: { value: string }[]) => rows.map(({ value }) => value)

test.each([
  ['22:00', '06:00', '22:00 - Next day 06:00'],
  ['08:45', '12:45', '08:45 - 12:45'],
  ['08:45', '', '--'],
])('a strategy that runs from %s to %s reads "%s"', async (startTime, endTime, text) => {
  await applyAppLocale('en')
  // The running time is expected in the last row. If one end is missing, no half of it is shown.
  expect(textsOf(buildStartSettingRows({ startTime, endTime })).at(-1)).toBe(text)
})

test.each([
  ['cross_combined', true],
  ['cross', true],
  ['isolated_separated', false],
])('a start with %s puts the whole balance at stake, and says so: %s', (tradeMode, warns) => {
  const rows = buildStartSettingRows(readStrategy({ trade_mode: tradeMode }).form)
  expect(rows.some(({ note }) => note === 'strategy_cross_margin_note')).toBe(warns)
})

test('a start names all its limits, and days that have no name of their own are listed', async () => {
  await applyAppLocale('en')
  const limits = { maxPositions: '1', maxOrders: '10', maxLossStreak: '5' }
  // The days keep the order in which they were given: 4 before 2 reads "Thu, Tue".
  const texts = textsOf(buildStartSettingRows({ ...limits, runMode: readRunDays([4, 2]) }))
  expect(texts).toEqual(expect.arrayContaining(['1', '10', 'Stops after 5 losses in a row', 'Thu, Tue']))
})

test.each([
  ['isolated_separated', undefined],
  ['cross_combined', { value: '10', note: undefined }],
  // It names only its margin.
  ['cross', { value: '10', note: 'strategy_backtest_pages_text22' }],
])('with %s, the limit of the orders shows as %j', (trade_mode, shown) => {
  const rows = buildStartSettingRows(readStrategy({ trade_mode, max_orders_limit: 10 }).form)
  const row = rows.find(({ label }) => label === 'strategy_detail_pages_text70')
  // Where each position has its own margin, there is no such row, and `row &&` passes that
  // undefined on to the comparison.
  expect(row && { value: row.value, note: row.note }).toEqual(shown)
})

/**
 * Numbers and numeric text are mixed on purpose, and "abc" stands for a value that can't be read,
 * which shows as "--".
 */
const martingale = {
  engine: 'Martingale',
  symbol: 'ETH/USDT',
  timeframe: '1h',
  leverage: '5X',
  martingale_config: {
    funding: { mode: 'fixed_usdt' },
    batch_generation: { costs: [10, '20', 40] },
    add_thresholds_pct: [2, 5.5],
    take_profit_pct: 1.5,
    stop_loss_pct: 'abc',
    max_total_cost_usdt: 0,
  },
}

test('a martingale shows what each step costs', async () => {
  await applyAppLocale('en')
  const fixed = [
    'ETH/USDT',
    '1h',
    '5x',
    'Fixed USDT',
    '10 USDT / 20 USDT / 40 USDT',
    '2% / 5.5%',
    '1.5%',
    '--',
  ]
  // A maximum of 0 is shown as it is, whereas a missing one reads "Unlimited" below.
  expect(textsOf(buildMartingaleSummary(martingale))).toEqual([...fixed, '0 USDT'])

  const shares = { funding: { mode: 'account_percentage' }, batch_values: [10, 20] }
  const rows = textsOf(buildMartingaleSummary({ ...martingale, martingale_config: shares }))
  // The first three rows, which don't depend on the funding, are skipped. Here the steps come from
  // `batch_values` and are percentages instead of USDT.
  expect(rows.slice(3)).toEqual(['Account %', '10% / 20%', '--', '--', '--', 'Unlimited'])
})

// The range grid keeps the martingale engine, so its execution model alone must be enough to empty
// the summary.
test.each([
  ['another engine', { engine: 'pine' }],
  ['a range grid', { martingale_config: { execution_model: 'range_grid_v1' } }],
])('%s has no such steps', (_, changes) =>
  expect(buildMartingaleSummary({ ...martingale, ...changes })).toEqual([]),
)
