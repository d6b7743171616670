import type { BacktestRecord, BacktestTrade } from './record'

export type ClosedTrade = BacktestTrade & { exitTime: number; pnl: number }

/** In the order in which they closed. */
export const closedTrades = (trades: readonly BacktestTrade[]): ClosedTrade[] =>
  trades
    .filter((trade): trade is ClosedTrade => !trade.isOpen && trade.exitTime !== null && trade.pnl !== null)
    .sort((a, b) => a.exitTime - b.exitTime)

export interface ReturnPoint {
  time: number
  /** In percent of the initial money. */
  value: number
  /** The trade that led to this value. The curve begins before the first trade. */
  trade?: ClosedTrade
}

/** The total return after each trade; null without trades or without the initial money. */
export function returnCurve({ trades, form }: Pick<BacktestRecord, 'trades' | 'form'>): ReturnPoint[] | null {
  const closed = closedTrades(trades)
  const cash = Number(form.initCash)
  const first = closed[0]
  if (!first || !(cash > 0)) return null
  let earned = 0
  return [
    { time: first.entryTime ?? first.exitTime, value: 0 },
    ...closed.map((trade) => ({
      time: trade.exitTime,
      value: ((earned += trade.pnl) / cash) * 100,
      trade,
    })),
  ]
}
