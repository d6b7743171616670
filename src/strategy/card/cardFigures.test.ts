/*
 * Checks how figures become text: single formatters first, then the list on a card, then the notes
 * on leverage and the source of the results. The expected words are Chinese because no other
 * locale is applied here. A missing value must stay distinct from zero, which is a real result for
 * most figures.
 */
import { expect, test } from 'vitest'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { signTone } from '@/ui/format'
import {
  buildCardFigures,
  formatAnnualized,
  formatHoldingTime,
  formatProfitLossRatio,
  higherLeverageNote,
  resultsNote,
  toPercentText,
  toSignedPercentText,
  tradingScope,
} from './cardFigures'

// Minutes are rounded before they are split, so 59.6 becomes 60 and shows one hour and 0 minutes.
// 1500 is 1440 + 60: one day, one hour. 0.2 would round to 0 and is raised to 1.
test.each([
  [toPercentText(55.5), '55.50%'],
  [toPercentText('55-60'), '55-60%'],
  [toPercentText(0), '0.00%'],
  [toPercentText(null), '--'],
  [toPercentText(' - ', '0%'), '0%'],
  [toSignedPercentText(12.5), '+12.50%'],
  [toSignedPercentText(null), '--'],
  [formatAnnualized(null), '年化 --'],
  [formatHoldingTime(0.2), '1分钟'],
  [formatHoldingTime(53), '53分钟'],
  [formatHoldingTime(59.6), '1时0分'],
  [formatHoldingTime(1500), '1日1时0分'],
  [formatHoldingTime('3h'), '3h'],
  [formatHoldingTime(-5), '0分'],
  [formatHoldingTime(null), '--'],
  [formatProfitLossRatio('1:2.5'), '2.5'],
  [formatProfitLossRatio(0), '--'],
])('%s is written %s', (written, text) => expect(written).toBe(text))

const figuresOf = (row: object) =>
  buildCardFigures(normalizeStrategyCard(row), [
    'return7d',
    'monthlyReturn',
    'winRate',
    'maxDrawdown',
    'shortRatio',
    'uses',
  ]).map(({ value, tone }) => [value, tone])

test('a card lists only the figures that it has, with gains and losses in their colours', () => {
  // The row has no monthly return, so five of the six names remain. A win rate of 0 stays, and a
  // drawdown is 'down' even without a minus sign.
  expect(
    figuresOf({ return_7d: '-3.2%', win_rate: 0, max_drawdown: 5, short_ratio: 49.26, uses: 1204 }),
  ).toEqual([
    ['-3.20%', 'down'],
    ['0.00%', undefined],
    ['5.00%', 'down'],
    ['49.26%', undefined],
    ['1,204', undefined],
  ])
  // Unlike the win rate, 0 uses are left out.
  expect(figuresOf({ monthly_return: '--', uses: 0 })).toEqual([])
  expect([signTone(null), signTone('+4.50%')]).toEqual([undefined, 'up'])
})

// Compared as numbers: 20 is above 3, but 3 isn't above "3x". An empty side gives NaN, and thus no
// warning.
test.each([
  ['20', '3x', '只在 3x 杠杆下回测过，亏损可能更大'],
  ['50', '10x', '只在 10x 杠杆下回测过，亏损可能更大'],
  ['3', '3x', ''],
  ['', '3x', ''],
  ['20', '', ''],
])('a start at "%s" after a test at "%s" is warned of with "%s"', (leverage, tested, note) =>
  expect(higherLeverageNote(leverage, tested)).toBe(note),
)

test('a strategy says where its figures come from', () => {
  // The note takes the 3 of the test, not the strategy's own 20.
  const card = normalizeStrategyCard({ leverage: 20, backtest_config: { leverage: 3 } })
  expect(resultsNote(card)).toBe('3x 杠杆回测')
  expect(resultsNote({ ...card, isEstimate: true })).toBe('均为 AI 预估')
  expect(resultsNote(normalizeStrategyCard({ leverage: 20 }))).toBe('')
})

test.each([
  [{ symbol: 'BTCUSDT', timeframe: '15m' }, 'BTC/USDT · 15m'],
  [{ symbol: 'BTCUSDT', leverage: 10 }, 'BTC/USDT · 10x'],
])('%j is summed up as "%s"', (row, text) => expect(tradingScope(normalizeStrategyCard(row))).toBe(text))
