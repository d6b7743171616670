/*
 * Puts a trade of a backtest into words: its side and number, its times, how it ended, and how
 * heavy a loss was. An open trade is told as held in both its times and its end, whatever exit
 * time or reason it carries. The note on a loss is measured against the margin, so it needs the
 * trade's size and entry price.
 */
import { $tr } from '@/locale'
import { formatTime } from '@/platform/time'
import type { BacktestTrade } from '@/strategy/backtest/record'
import { formatNumber } from '@/ui/format'

const HOLDING = 'strategy_detail_pages_text110'
const SIDES = {
  long: 'strategy_backtest_result_pages_text49',
  short: 'strategy_backtest_result_pages_text50',
}
/**
 * Two of the reasons share one text. A reason that isn't listed gets the general text in tradeEnd.
 */
const EXITS: Record<string, string> = {
  holding: HOLDING,
  stop_loss: 'strategy_backtest_result_pages_text45',
  take_profit: 'strategy_backtest_result_pages_text48',
  stop_profit: 'strategy_backtest_result_pages_text48',
  signal: 'strategy_backtest_result_pages_text46',
}

/** "Long / Trade 3" */
export const tradeTitle = ({ side, no }: BacktestTrade) =>
  $tr('strategy_backtest_result_pages_text36', {
    direction: $tr(side ? SIDES[side] : 'strategy_backtest_result_pages_text51'),
    tradeNo: no,
  })

const timeText = (time: number | null) =>
  time === null ? '--' : formatTime(time, '{m}-{d} {h}:{i}', 'shanghai')

export const tradeTimes = ({ entryTime, exitTime, isOpen }: BacktestTrade) =>
  `${timeText(entryTime)} - ${isOpen ? $tr(HOLDING) : timeText(exitTime)}`

export const tradeEnd = ({ isOpen, exitReason }: BacktestTrade) =>
  $tr(isOpen ? HOLDING : (EXITS[exitReason] ?? 'strategy_backtest_result_pages_text47'))

/** The margin of a trade in USDT; null if unknown. */
export const tradeMargin = ({ size, entryPrice, leverage }: BacktestTrade) =>
  size === null || entryPrice === null ? null : (Math.abs(size) * entryPrice) / leverage

/** What share of the margin, and of the run's initial money, a loss was. Undefined for other trades. */
export function lossNote(
  trade: BacktestTrade,
  initCash: number,
): { text: string; isWarning: boolean } | null {
  const margin = tradeMargin(trade)
  // The margin is a divisor below, so 0 counts as unknown here.
  if (trade.pnl === null || trade.pnl >= 0 || !margin) return null
  const loss = -trade.pnl
  // Only above twice the margin: 400 on a margin of 200 is no warning, 500 is.
  const isWarning = loss / margin > 2
  // A loss below the margin is told in percent, such as 2 of 200 as 1.00%; from the margin upwards
  // it is told as a multiple, such as 2.5.
  const isPart = loss < margin
  const note = $tr(`strategy_backtest_result_pages_trade_cost_${isPart ? 'share' : 'note'}`, {
    cost: formatNumber(margin),
    multiple: formatNumber(loss / margin, 1),
    share: formatNumber((loss / margin) * 100),
    equityPct: formatNumber(initCash > 0 ? (loss / initCash) * 100 : null),
  })
  const warning = isWarning && $tr('strategy_backtest_result_pages_trade_cost_warn')
  return { text: [note, warning].filter(Boolean).join(' · '), isWarning }
}
