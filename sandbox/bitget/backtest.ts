/*
 * Works out the figures that the plaza shows for a strategy's simulated trades, either for its
 * last days or for the whole test. Both functions take the trades from libraryTrades and the
 * starting cash from testOf. Profits are net of fees, so the gross returns add the fees back.
 * Times are in seconds until they are written as dates.
 */
import { DAY } from '../market/series.ts'
import { nowSeconds } from '../market/coins.ts'
import { exitsWith } from './instances.ts'
import type { LibraryStrategy } from '../strategies/library.ts'
import { libraryFigures, libraryTrades, SHOWN_DAYS, testOf } from '../strategies/tested.ts'
import { figuresOf, pnlOf, round } from '../trading/figures.ts'
import type { Trade } from '../trading/trades.ts'

const feesOf = (trades: Trade[]) => trades.reduce((sum, trade) => sum + trade.fee, 0)

/** A strategy's figures of the last days alone. */
export function figuresOfLast(days: number, strategy: LibraryStrategy) {
  // A trade belongs to the period by its exit, so one that opened earlier counts in full. The
  // return refers to the balance before these trades: with 1000 in cash, 300 earned in all and 50
  // of it recently, that is 1250. With 5 in fees, gross_return is 55 / 1250, or 4.4 percent.
  const now = nowSeconds()
  const trades = libraryTrades(strategy)
  const recent = trades.filter((trade) => trade.exitTime > now - days * DAY)
  const before = testOf(strategy).cash + pnlOf(trades) - pnlOf(recent)
  return {
    ...figuresOf(recent, before, now),
    gross_return: round(((pnlOf(recent) + feesOf(recent)) / before) * 100),
  }
}

/** The results of a plaza strategy's backtest, and its settings. */
export function backtestOf(strategy: LibraryStrategy) {
  const { total_pnl, ...figures } = libraryFigures(strategy)
  const { plan, cash } = testOf(strategy)
  const { takeProfit, stopLoss } = exitsWith(strategy)
  const trades = libraryTrades(strategy)
  const count = (matches: (trade: Trade) => boolean) => trades.filter(matches).length
  const longs = count((trade) => trade.side === 'long')
  const fees = feesOf(trades)
  // Only whole bars count. Over 90 days, hourly bars would make 2160, of which 1960 are evaluated
  // once the 200 for warming up are taken off.
  const bars = Math.floor((SHOWN_DAYS * DAY) / plan.timeframe)
  const to = nowSeconds()
  return {
    // Before fees.
    total_return: round(((pnlOf(trades) + fees) / cash) * 100),
    max_drawdown: figures.max_drawdown,
    win_rate: figures.win_rate,
    total_trades: figures.total_trades,
    profit_factor: figures.profit_factor,
    short_ratio: figures.short_ratio,
    avg_hold_minutes: figures.avg_hold_minutes,
    max_consecutive_wins: figures.max_consecutive_wins,
    max_consecutive_losses: figures.max_consecutive_losses,
    win_trades: figures.win_trades,
    lose_trades: figures.lose_trades,
    flat_trades: 0,
    long_trades: longs,
    short_trades: trades.length - longs,
    net_pnl: total_pnl,
    total_fee: round(fees),
    take_profit_exits: count((trade) => trade.endedBy === 'take_profit'),
    stop_loss_exits: count((trade) => trade.endedBy === 'stop_loss'),
    opposite_signal_exits: count((trade) => trade.endedBy === 'signal'),
    signal_bars: trades.length,
    long_signals: longs,
    short_signals: trades.length - longs,
    bars,
    evaluated_bars: bars - 200,
    bar_from_utc: new Date((to - SHOWN_DAYS * DAY) * 1000).toISOString(),
    bar_to_utc: new Date(to * 1000).toISOString(),
    leverage: plan.leverage,
    take_profit_roe: takeProfit ? takeProfit / 100 : null,
    stop_loss_roe: stopLoss ? stopLoss / 100 : null,
    fee_rate: 0.00012,
    margin_usdt: plan.margin,
    execution_model: 'continuous',
    warmup_bars: 200,
    equity_basis: 'fixed_margin',
  }
}
