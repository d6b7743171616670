/*
 * Holds fixed data for the guide's pictures: chips, metrics, an equity chart, form rows and a
 * short list of runs. Labels are mostly text keys, while the words of the guide itself come from
 * guideText, which reads the current locale at the moment it is called. That is why lists with
 * such words are functions: as constants they would keep the language that was set on import. The
 * settings appear twice, once as finished figures and once as form rows, and the two have to
 * agree.
 */
import type { ChartValue } from '@/charts/value'
import { formatHoldingTime } from '@/strategy/card/cardFigures'
import type { Figure } from '@/ui/FigureGrid.vue'
import { guideText, type NoteName } from './slides'

/** The data for the guide's pictures: one strategy, and a start with its settings. */
export const sampleChips = () => [
  { text: 'strategy_risk_level_medium', tone: 'warn' as const },
  { text: 'strategy_risk_label_medium_freq' },
  { text: guideText('upTrend'), color: '#2e90fa' },
  { text: guideText('downTrend'), color: '#2e90fa' },
  { text: guideText('mediumTerm'), color: '#12b76a' },
  { text: guideText('proLevel'), color: '#8257e6' },
]

/**
 * The 30-day return of -0.94% is also the last point of EQUITY, so the two change together.
 */
export const sampleMetrics = (): Figure[] => [
  { label: 'strategy_detail_pages_text101', value: '-4.57%', tone: 'down' },
  { label: 'strategy_usage_total_pnl', value: '-1.83 USDT', tone: 'down' },
  { label: 'strategy.performance.summary.winRate', value: '75.00%' },
  { label: 'strategy_detail_pages_text102', value: '11.90%', tone: 'down' },
  { label: 'index_index_pages_text27', value: '0.68' },
  { label: 'strategy_detail_pages_text64', value: formatHoldingTime(13 * 60) },
  { label: 'strategy.detail.closedTrades', value: '16' },
  { label: 'strategy.detail.users', value: '4' },
  { label: 'strategy.performance.summary.return30d', value: '-0.94%', tone: 'down' },
]

/** Return in percent, a point a day from 20 June. */
// prettier-ignore
const EQUITY = [
  0, 2.1, 5.4, -16.1, -16.2, -16.1, -12.8, -12.4, -12.5, -12.6, -12.6, -11.2, -7.5, -4.2, -3.5, -3.4, -3.4, -3.3,
  -3.3, -3.2, -3.2, -3.1, -3.1, -3.1, -3.1, -2.9, -1.1, -0.9, -0.94, -0.94, -0.94,
]

/**
 * The axis has to enclose the curve: EQUITY runs from -16.2 to 5.4, which fits between -20 and 10,
 * with steps at -20, -10, 0 and 10. The level at 0 separates gain from loss.
 */
export const SAMPLE_EQUITY: ChartValue = {
  count: EQUITY.length,
  // Days past the end of June roll over by themselves: index 0 gives "06-20", index 11 gives
  // "07-01" and the last one, 30, gives "07-20". The date is both built and printed in UTC, so the
  // viewer's time zone can't shift it by a day.
  label: (index) => new Date(Date.UTC(2026, 5, 20 + index)).toISOString().slice(5, 10),
  series: [
    { kind: 'line', name: '', values: EQUITY, color: 'var(--accent)', smooth: true, area: [0.22, 0.02] },
  ],
  axis: { min: -20, max: 10, step: 10, format: (value) => `${value}%` },
  levels: [{ at: 0, color: 'var(--text-3)' }],
}

/**
 * The text for the direction comes from the caller; the other values are fixed. Leverage, take
 * profit and stop loss repeat what BASE_ROWS and PROTECT_ROWS show as bare input: 5x for "5",
 * 30.00% for "30", 15.00% for "15".
 */
export const sampleConfig = (longShort: string): Figure[] => [
  { label: 'strategy.detail.btcfg.leverage', value: '5x' },
  { label: 'strategy.detail.btcfg.symbol', value: 'BTC/USDT' },
  { label: 'strategy_detail_pages_text106', value: '30.00%', tone: 'up' },
  { label: 'strategy.detail.btcfg.timeframe', value: '30m' },
  { label: 'strategy_detail_pages_text107', value: '15.00%', tone: 'down' },
  { label: 'strategy_backtest_pages_text7', value: longShort },
]

export interface SettingRow {
  /**
   * A text key. The value below may be a key as well, as for the direction, or plain text such as
   * "30m".
   */
  label: string
  value: string
  control: 'picker' | 'input' | 'stepper'
  /**
   * Ties the row to a note of the slides. The type is derived from SLIDES, so a name that no slide
   * has doesn't compile.
   */
  note?: NoteName
}

/**
 * The notes stand in the same order as in the slide "base", so numberOf gives 1 to 5 from top to
 * bottom. Swapping rows here without swapping the notes there would put the numbers out of order.
 */
export const BASE_ROWS: SettingRow[] = [
  { label: 'strategy.detail.btcfg.symbol', value: 'BTC/USDT', control: 'picker', note: 'noteBase' },
  { label: 'strategy.detail.btcfg.timeframe', value: '30m', control: 'picker' },
  {
    label: 'strategy_backtest_pages_text7',
    value: 'strategy_detail_pages_text112',
    control: 'picker',
    note: 'noteBaseDirection',
  },
  { label: 'strategy_trade_mode_label', value: 'strategy_trade_mode_cross_separated', control: 'picker' },
  {
    label: 'strategy_order_input_mode_label',
    value: 'strategy_order_input_mode_cost',
    control: 'picker',
    note: 'noteBaseFunding',
  },
  { label: 'strategy.detail.btcfg.leverage', value: '5', control: 'input', note: 'noteBaseLeverage' },
  { label: 'strategy_trade_cost_label', value: '10', control: 'input', note: 'noteBaseCost' },
]

/**
 * Follows the order of the slide "protect" in the same way, with the numbers 1 to 4.
 */
export const PROTECT_ROWS: SettingRow[] = [
  { label: 'strategy_detail_pages_text106', value: '30', control: 'input', note: 'noteProtect' },
  { label: 'strategy_detail_pages_text107', value: '15', control: 'input', note: 'noteProtectStop' },
  { label: 'strategy_backtest_pages_text21', value: '5', control: 'stepper', note: 'noteProtectOrder' },
  { label: 'strategy_backtest_pages_text24', value: '5', control: 'stepper', note: 'noteProtectLoss' },
]

export const SAMPLE_SUMMARY: Figure[] = [
  { label: 'strategy_index_pages_text57', value: '1' },
  { label: 'strategy_mine_pages_today_pnl', value: '0.00' },
  { label: 'strategy_index_pages_text13', value: '-29.54', tone: 'down' },
  { label: 'strategy_mine_pages_current_positions', value: '1' },
]

/**
 * The first name follows the language, the second is the same in each. "as const" keeps the type
 * at the literal 'mean' instead of widening it to string.
 */
export const sampleRuns = () => [
  { name: guideText('strategyName'), runs: true },
  { name: 'ETH Trend Breakout', runs: false, type: 'mean' as const },
]

export const SAMPLE_RUN_FIGURES: Figure[] = [
  { label: 'strategy.performance.pnl.realized', value: '0.00 USDT' },
  { label: 'mine_index_pages_bitgetUnrealizedPnl', value: '0.00 USDT' },
  { label: 'strategy.performance.summary.winRate', value: '0%' },
]
