import { DAY } from '../market/series.ts'
import type { Trade } from './trades.ts'

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0)

export const round = (value: number, digits = 2) => Number(value.toFixed(digits))

/** An amount as the exchange writes it. */
export const decimal = (value: number, digits = 4) => value.toFixed(digits)

/** The equity after each trade, starting with the capital. */
export function equityCurve(trades: Trade[], capital: number, start: number) {
  let equity = capital
  return [
    { time: start, equity },
    ...trades.map((trade) => ({ time: trade.exitTime, equity: round((equity += trade.pnl)) })),
  ]
}

/** The deepest fall from a peak, in percent. */
function maxDrawdown(equities: number[]): number {
  let peak = 0
  let worst = 0
  for (const equity of equities) {
    peak = Math.max(peak, equity)
    worst = Math.max(worst, (peak - equity) / peak)
  }
  return round(worst * 100)
}

export const pnlOf = (trades: Trade[]) => sum(trades.map((trade) => trade.pnl))

/** The longest streak of winning or losing trades. */
function longestRow(trades: Trade[], won: boolean): number {
  let [row, longest] = [0, 0]
  for (const trade of trades) {
    row = trade.pnl > 0 === won ? row + 1 : 0
    longest = Math.max(longest, row)
  }
  return longest
}

/** The figures of closed trades on cards and in reports. Shares are in percent. */
export function figuresOf(trades: Trade[], capital: number, now: number) {
  const wins = trades.filter((trade) => trade.pnl > 0)
  const losses = trades.filter((trade) => trade.pnl <= 0)
  const total = pnlOf(trades)
  const since = (days: number) => trades.filter((trade) => trade.exitTime > now - days * DAY)
  /** Of what there was when the period began, as a curve of that period shows it. */
  const returnOver = (days: number) => {
    const pnl = pnlOf(since(days))
    return round((pnl / (capital + total - pnl)) * 100)
  }
  const recent = since(7)
  const lost = -pnlOf(losses)
  return {
    total_trades: trades.length,
    win_trades: wins.length,
    lose_trades: losses.length,
    win_rate: trades.length ? round((wins.length / trades.length) * 100) : 0,
    win_rate_7d: recent.length
      ? round((recent.filter((trade) => trade.pnl > 0).length / recent.length) * 100)
      : 0,
    profit_factor: lost > 0 ? round(pnlOf(wins) / lost) : 0,
    avg_hold_minutes: trades.length
      ? Math.round(sum(trades.map((trade) => trade.exitTime - trade.entryTime)) / trades.length / 60)
      : 0,
    short_ratio: trades.length
      ? round((trades.filter((trade) => trade.side === 'short').length / trades.length) * 100)
      : 0,
    max_drawdown: maxDrawdown(equityCurve(trades, capital, 0).map((point) => point.equity)),
    return_24h: returnOver(1),
    return_3d: returnOver(3),
    return_7d: returnOver(7),
    return_30d: returnOver(30),
    monthly_return: returnOver(30),
    total_return: round((total / capital) * 100),
    total_pnl: round(total),
    max_consecutive_wins: longestRow(trades, true),
    max_consecutive_losses: longestRow(trades, false),
  }
}

export const latestFirst = <Row extends Trade>(trades: Row[]) =>
  [...trades].sort((a, b) => b.entryTime - a.entryTime)

/** Without a loss a profit factor is no number. */
export const profitFactorState = (wins: number, losses: number) =>
  losses ? 'value' : wins ? 'infinite' : 'no_data'
