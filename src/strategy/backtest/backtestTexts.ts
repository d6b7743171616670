import { readNumber } from '@/api/fields'
import { $tr } from '@/locale'
import { formatServiceTime } from '@/platform/days'
import { readTime } from '@/platform/time'
import { formatDrawdown, formatHoldingTime } from '@/strategy/card/cardFigures'
import { backtestDays } from '@/strategy/settings/backtestDays'
import type { Figure } from '@/ui/FigureGrid.vue'
import {
  formatCount,
  formatNumber,
  formatPercent,
  formatSignedMoneyText,
  formatSignedPercent,
  signTone,
  trimZeros,
  withUnit,
} from '@/ui/format'
import type { BacktestFigures, BacktestRecord } from './record'

/** The status of a run, in a word. */
export const STATUS_WORDS = {
  pending: 'strategy_backtest_queued',
  running: 'strategy_backtest_running',
  failed: 'strategy_backtest_failed',
  done: '',
} as const satisfies Record<BacktestRecord['status'], string>

/** When a run was started. The service writes it in UTC and leaves out the zone. */
export function formatBacktestCreatedAt(text: string): string {
  const time = readTime(text, 'utc')
  return time === null ? text || '--' : formatServiceTime(time)
}

const FORMATS: Record<
  keyof BacktestFigures,
  [label: string, format: (value: number | null) => string, isGain?: true]
> = {
  totalReturn: ['strategy_backtest_history_pages_text8', formatSignedPercent, true],
  annualizedReturn: ['strategy_backtest_history_pages_text9', formatSignedPercent, true],
  totalPnl: ['strategy_backtest_history_pages_text10', formatSignedMoneyText, true],
  maxDrawdown: ['strategy_detail_pages_text102', formatDrawdown],
  winRate: ['index_index_pages_text5', formatPercent],
  avgHoldMinutes: ['strategy_backtest_history_pages_text11', formatHoldingTime],
  totalTrades: ['strategy_backtest_history_pages_text12', formatCount],
  addBatchCount: ['strategy_backtest_history_addBatch', formatCount],
  winTrades: ['strategy_backtest_history_pages_text13', formatCount],
  loseTrades: ['strategy_backtest_history_pages_text14', formatCount],
  totalFee: ['strategy_backtest_result_pages_text18', (fee) => formatNumber(fee, 3)],
  finalEquity: ['strategy_backtest_result_pages_text19', (equity) => formatNumber(equity)],
  sharpeRatio: ['strategy_backtest_result_pages_text20', (ratio) => formatNumber(ratio, 3)],
  profitFactor: ['strategy_backtest_result_pages_text52', (ratio) => formatNumber(ratio, 3)],
}

type RunWithFigures = Pick<BacktestRecord, 'status' | 'figures' | 'form'>
type FigureName = keyof BacktestFigures

/** How many days a run covers; null if that isn't known. */
export const runDays = ({ form }: Pick<BacktestRecord, 'form'>) =>
  backtestDays(
    form.backtestMode === 'time'
      ? { start: form.backtestStart, end: form.backtestEnd }
      : { klineCount: form.klineCount, timeframe: form.period },
  )

/** Without any fees, the return of a run looks better than real trading would have been. */
const isBeforeFees = ({ status, figures, form }: RunWithFigures) =>
  status === 'done' && !((figures.totalFee ?? 0) > 0 || (readNumber(form.feeRate) ?? 0) > 0)

const DAYS_FOR_A_YEAR = 90
/** A few good days, extrapolated to a year, give hundreds of percent that nobody has earned. */
const isProjected = (run: RunWithFigures) => (runDays(run) ?? 0) < DAYS_FOR_A_YEAR

/** The label of a figure for these runs. If one of them needs a word of caution, it is included. */
export function backtestLabel(name: FigureName, runs: readonly RunWithFigures[]): string {
  if (name === 'totalReturn' && runs.some(isBeforeFees)) return 'strategy_backtest_return_before_fees'
  if (name === 'annualizedReturn' && runs.some(isProjected)) return 'strategy_backtest_apr_projected'
  return FORMATS[name][0]
}

/** A run's figures by name. How often it added to its positions shows only if it did. */
export const backtestFigures = (
  run: RunWithFigures,
  names: readonly FigureName[],
  { figures } = run,
): Figure[] =>
  names
    .filter((name) => name !== 'addBatchCount' || figures[name])
    .map((name) => {
      const [, format, isGain] = FORMATS[name]
      const value = figures[name]
      return {
        label: backtestLabel(name, [run]),
        value: format(value),
        tone: isGain && !(name === 'annualizedReturn' && isProjected(run)) ? signTone(value) : undefined,
      }
    })

/** "Initial funds 500 USDT", because a return says little without them; "" if they aren't known. */
export const initialFunds = ({ form: { initCash } }: Pick<BacktestRecord, 'form'>): string =>
  initCash
    ? `${$tr('strategy_backtest_result_pages_text34')} ${withUnit(trimZeros(formatNumber(initCash)), ' USDT')}`
    : ''
