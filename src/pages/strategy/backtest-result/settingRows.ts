import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import { formatTime } from '@/platform/time'
import type { BacktestRecord } from '@/strategy/backtest/record'
import { DIRECTIONS, labelOf } from '@/strategy/settings/options'
import { orderAmountRow } from '@/strategy/start/startSettings'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatNumber, withUnit } from '@/ui/format'

/** What the run has tested. */
export function buildBacktestParamRows({ exchange, form }: BacktestRecord): Figure[] {
  const { symbol = '', period, openMode, order, maxPositions, leverage, takeProfit, stopLoss } = form
  const { backtestMode, klineCount, backtestStart, backtestEnd, initCash, feeRate } = form
  const isTime = backtestMode === 'time'
  const range = backtestStart && backtestEnd && [backtestStart, backtestEnd].map(timeText).join(' ~ ')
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
    ['text32', takeProfit && `${takeProfit}%`],
    ['text33', stopLoss && `${stopLoss}%`],
    ['text34', initCash && withUnit(formatNumber(initCash), ' USDT')],
    ['text35', feeRate && `${feeRate}%`],
  ]
  return rows.map(([label, value]) => ({
    label: `strategy_backtest_result_pages_${label}`,
    value: String(value || '--'),
  }))
}

const timeText = (time: number) => formatTime(time, '{y}-{m}-{d} {h}:{i}:{s}')
