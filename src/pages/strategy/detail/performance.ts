/*
 * Reads a strategy's backtest results from the service's differently named fields and formats them
 * as labelled figures. Reading and formatting are separate, so that newer results can be laid over
 * those of the record before they are shown. Unknown values stay null while reading and are
 * dropped only when the figures are listed.
 */
import { fieldsOf } from '@/api/fields'
import { compactBody, firstDefined, unwrapData } from '@/api/reply'
import { getToken } from '@/api/session'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import {
  formatDrawdown,
  formatHoldingTime,
  toPercentText,
  toSignedPercentText,
} from '@/strategy/card/cardFigures'
import { readFigure, readRatio, type CardFigure } from '@/strategy/record/figure'
import type { Figure } from '@/ui/FigureGrid.vue'
import { formatCount, formatSignedMoneyText, formatTrimmedNumber, onlyKnown, signTone } from '@/ui/format'

/** A strategy's results in its backtest. Null is unknown. */
export interface Performance {
  totalReturn: CardFigure
  totalPnl: number | null
  winRate: CardFigure
  maxDrawdown: CardFigure
  profitLossRatio: number | null
  holdingTime: CardFigure
  winsInRow: number | null
  lossesInRow: number | null
  return30d: CardFigure
  trades: number | null
}

/** The label of the last 30 days' return. */
export const MONTH = 'strategy.detail.return30d'

/** Reads a strategy's metrics, and its record for figures that are missing there. */
export function readPerformance(metrics: unknown, row?: unknown): Performance {
  const [figures, record] = [fieldsOf(metrics), fieldsOf(row)]
  // The metrics win over the record: with a total return of 12.5 there and 3 in the record, 12.5
  // counts. The record is asked only after all the names have failed in the metrics.
  const valueOf = (...names: string[]) => firstDefined(figures.value(...names), record.value(...names))
  // A card's figure need not be a number. Fields that are typed as a number or null go through
  // here, so anything else becomes unknown.
  const numberOf = (...names: string[]) => {
    const figure = readFigure(valueOf(...names))
    return typeof figure === 'number' ? figure : null
  }
  return {
    totalReturn: readFigure(valueOf('total_return')),
    totalPnl: numberOf('total_pnl', 'total_realized_pnl'),
    winRate: readFigure(valueOf('win_rate')),
    maxDrawdown: readFigure(valueOf('max_drawdown')),
    profitLossRatio: readRatio(valueOf('profit_factor', 'profit_loss_ratio', 'pnl_ratio')),
    holdingTime: readFigure(valueOf('avg_hold_minutes')),
    // In the record itself, these are settings for when to stop.
    winsInRow: figures.number('max_consecutive_wins'),
    lossesInRow: figures.number('max_consecutive_losses'),
    return30d: readFigure(valueOf('return_30d')),
    trades: numberOf('total_trades', 'total_trade_count'),
  }
}

/**
 * Figures that are newer than the strategy's record: from its latest backtest, for signed-in users, and from its last
 * 30 days.
 */
export async function fetchLatestPerformance(id: string): Promise<Partial<Performance>> {
  // Both requests run at once, and each turns its own failure into null, so one that fails doesn't
  // cost the other's figures. Without a token the first isn't sent at all.
  const [stats, enhanced] = await Promise.all([
    getToken() ? strategyApi.getStats(id).catch(() => null) : null,
    strategyApi.getDetailEnhanced(id).catch(() => null),
  ])
  // No record is passed here, so what the backtest lacks isn't filled from older data.
  const latest = readPerformance(fieldsOf(unwrapData(stats)).record('latest_backtest'))
  // Only the 30 days' return is taken from this reply; its other figures are ignored.
  const { return30d } = readPerformance(fieldsOf(unwrapData(enhanced)).record('performance'))
  // The return of the last 30 days replaces the backtest's own, even when it is unknown.
  return compactBody({ ...latest, return30d })
}

/** Leaves out what isn't known. */
export function performanceFigures(it: Performance): Figure[] {
  // A drawdown is shown without its sign, "-18.4" as "18.40%", so its tone is fixed instead of
  // following the sign. The same goes for the two counts of trades in a row.
  const figures: Figure[] = [
    {
      label: 'strategy_detail_pages_text101',
      value: toSignedPercentText(it.totalReturn),
      tone: signTone(it.totalReturn),
    },
    {
      label: `${$tr('strategy_usage_total_pnl')} (USDT)`,
      value: formatSignedMoneyText(it.totalPnl),
      tone: signTone(it.totalPnl),
    },
    { label: 'index_index_pages_text5', value: toPercentText(it.winRate) },
    {
      label: 'strategy_detail_pages_text102',
      value: formatDrawdown(it.maxDrawdown),
      tone: 'down',
    },
    { label: 'index_index_pages_text27', value: formatTrimmedNumber(it.profitLossRatio) },
    { label: 'strategy_detail_pages_text64', value: formatHoldingTime(it.holdingTime) },
    { label: 'strategy.detail.maxConsecutiveWins', value: formatCount(it.winsInRow), tone: 'up' },
    { label: 'strategy.detail.maxConsecutiveLosses', value: formatCount(it.lossesInRow), tone: 'down' },
    {
      label: MONTH,
      value: toSignedPercentText(it.return30d),
      tone: signTone(it.return30d),
    },
    { label: 'strategy.detail.closedTrades', value: formatCount(it.trades) },
  ]
  return onlyKnown(figures)
}
