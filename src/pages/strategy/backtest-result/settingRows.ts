/*
 * Lists the settings of a tested run as labelled texts for the page. Each setting is first paired
 * with the short end of its text key, then rows that don't suit a martingale drop out, and the
 * rest get their full key and a "--" where the run says nothing. The run's own steps follow at the
 * end, already finished.
 */
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { formatTime } from '@/platform/time'
import type { BacktestRecord } from '@/strategy/backtest/record'
import { exitText } from '@/strategy/settings/exits'
import { DIRECTIONS, labelOf } from '@/strategy/settings/options'
import { orderAmountRow } from '@/strategy/settings/shownSettings'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatNumber, withUnit } from '@/ui/format'

/** A martingale has steps in place of these. */
const SINGLE_ENTRY = ['text29', 'text30', 'text32', 'text33']

/** The settings that the run has tested. */
export function buildBacktestParamRows(run: BacktestRecord): Figure[] {
  const { exchange, form, tpSlMode, steps, isMartingale } = run
  const { symbol = '', period, openMode, order, maxPositions, leverage, takeProfit, stopLoss } = form
  const { backtestMode, klineCount, backtestStart, backtestEnd, initCash, feeRate } = form
  const isTime = backtestMode === 'time'
  // Both ends are needed; a range with one end missing shows as "--" and not as half a range.
  const range = backtestStart && backtestEnd && [backtestStart, backtestEnd].map(timeText).join(' ~ ')
  // An unset value stays falsy through each && and becomes "--" below. A fee rate of "0" is a text
  // and so truthy, and shows as "0%".
  const rows: [label: string, value: unknown][] = [
    ['text21', exchange],
    ['text22', pairText(symbol)],
    ['text23', period],
    ['text24', backtestMode && $tr(`strategy_backtest_result_pages_${isTime ? 'text44' : 'text43'}`)],
    isTime ? ['text27', range] : ['text26', klineCount],
    ['text28', openMode && $tr(labelOf(DIRECTIONS, openMode))],
    ['text29', order && orderAmountRow({ symbol, order }).value],
    ['text30', maxPositions],
    ['text31', leverage && `${leverage}x`],
    ['text32', exitText(takeProfit, tpSlMode)],
    ['text33', exitText(stopLoss, tpSlMode)],
    ['text34', initCash && withUnit(formatNumber(initCash), ' USDT')],
    ['text35', feeRate && `${feeRate}%`],
  ]
  // The filter has to come before the map, because SINGLE_ENTRY holds the short labels.
  const figures = rows
    .filter(([label]) => !(isMartingale && SINGLE_ENTRY.includes(label)))
    .map(([label, value]) => ({
      label: `strategy_backtest_result_pages_${label}`,
      value: String(value || '--'),
    }))
  return [...figures, ...steps]
}

const timeText = (time: number) => formatTime(time, '{y}-{m}-{d} {h}:{i}:{s}', 'shanghai')
