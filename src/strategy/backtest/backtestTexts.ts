import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { formatTime, readTime } from '@/platform/time'
import type { Figure } from '@/ui/FigureGrid.vue'
import {
  formatCount,
  formatNumber,
  formatPercent,
  formatSignedMoneyText,
  formatSignedPercent,
  signTone,
} from '@/ui/format'
import type { BacktestFigures, BacktestRecord } from './record'

/** Where a run stands, in a word. */
export const STATUS_WORDS = {
  pending: 'strategy_backtest_queued',
  running: 'strategy_backtest_running',
  failed: 'strategy_backtest_failed',
  done: '',
} as const satisfies Record<BacktestRecord['status'], string>

/** When a run was started, on the user's clock. The service writes it in UTC and leaves the zone away. */
export function formatBacktestCreatedAt(text: string): string {
  const time = readTime(text, 'utc')
  return time === null ? text || '--' : formatTime(time, '{y}-{m}-{d} {h}:{i}:{s}')
}

const formatHours = (minutes: number | null) =>
  minutes === null
    ? '--'
    : $tr('strategy_backtest_result_pages_text39', { hours: formatNumber(minutes / 60, 1) })

const FORMATS: Record<
  keyof BacktestFigures,
  [label: string, format: (value: number | null) => string, isGain?: true]
> = {
  totalReturn: ['strategy_backtest_history_pages_text8', formatSignedPercent, true],
  annualizedReturn: ['strategy_backtest_history_pages_text9', formatSignedPercent, true],
  totalPnl: ['strategy_backtest_history_pages_text10', formatSignedMoneyText, true],
  maxDrawdown: ['strategy_detail_pages_text102', formatPercent],
  winRate: ['index_index_pages_text5', formatPercent],
  avgHoldMinutes: ['strategy_backtest_history_pages_text11', formatHours],
  totalTrades: ['strategy_backtest_history_pages_text12', formatCount],
  addBatchCount: ['strategy_backtest_history_addBatch', formatCount],
  winTrades: ['strategy_backtest_history_pages_text13', formatCount],
  loseTrades: ['strategy_backtest_history_pages_text14', formatCount],
  totalFee: ['strategy_backtest_result_pages_text18', (fee) => formatNumber(fee, 3)],
  finalEquity: ['strategy_backtest_result_pages_text19', (equity) => formatNumber(equity)],
  sharpeRatio: ['strategy_backtest_result_pages_text20', (ratio) => formatNumber(ratio, 3)],
  profitFactor: ['strategy_backtest_result_pages_text52', (ratio) => formatNumber(ratio, 3)],
}

/** The return of a run without a fee rate looks better than trading would have been. */
export const isBeforeFees = ({ status, form }: RunWithFigures) =>
  status === 'done' && !((readNumber(form.feeRate) ?? 0) > 0)

type RunWithFigures = Pick<BacktestRecord, 'status' | 'figures' | 'form'>

/** Figures of a run by name. How often a position was added to is only told where it was. */
export const backtestFigures = (
  run: RunWithFigures,
  names: readonly (keyof BacktestFigures)[],
  { figures } = run,
): Figure[] =>
  names
    .filter((name) => name !== 'addBatchCount' || figures[name])
    .map((name) => {
      const [label, format, isGain] = FORMATS[name]
      const value = figures[name]
      return {
        label: name === 'totalReturn' && isBeforeFees(run) ? 'strategy_backtest_return_before_fees' : label,
        value: format(value),
        tone: isGain && signTone(value),
      }
    })
