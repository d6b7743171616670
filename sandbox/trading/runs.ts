import { nowSeconds, type Coin } from '../market/coins.ts'
import { cutTrade, tradesBetween, type Plan, type Trade } from './trades.ts'

/** Something that trades by a plan while it runs, at any exchange. */
export interface Runner {
  runs: {
    from: number
    /** Null while it runs. */
    to: number | null
    /** The plan at the time: later changes don't rewrite the past. */
    plan: Plan
  }[]
  /** The times at which all its positions are closed at once. This may be some seconds in the future. */
  flatAt: number[]
}

export interface RunTrade extends Trade {
  open: boolean
  coin: Coin
  leverage: number
}

/** A part of a trade that went to the exchange: one of its entries, or its end. */
export interface Deal {
  /** Tells the deals of a trade apart: "o", "o1", "o2", "c". */
  key: string
  isClose: boolean
  time: number
  price: number
  size: number
  fee: number
  /** Before fees; entries have none. */
  gross: number
}

export function dealsOf({ batches, size, fee, open, exitTime, exitPrice, gross }: RunTrade): Deal[] {
  const half = fee / 2
  const entries = batches.map((batch, i) => ({
    key: `o${i || ''}`,
    isClose: false,
    time: batch.time,
    price: batch.price,
    size: batch.size,
    fee: (half * batch.size) / size,
    gross: 0,
  }))
  const end = { key: 'c', isClose: true, time: exitTime, price: exitPrice, size, fee: half, gross }
  return open ? entries : [...entries, end]
}

export const isRunning = (runner: Runner) => runner.runs.some((run) => run.to === null)

export function beginRun(runner: Runner, plan: Plan) {
  if (!isRunning(runner)) runner.runs.push({ from: nowSeconds(), to: null, plan })
}

export function endRuns(runner: Runner) {
  for (const run of runner.runs) run.to ??= nowSeconds()
}

/**
 * All trades so far, the oldest first. An open one looks as if it ended this second. Positions that are open when a
 * run ends stay open until everything is closed at once, or until the next run takes them over.
 */
export function tradesOfRuns(runner: Runner, now = nowSeconds()): RunTrade[] {
  return runner.runs.flatMap(({ from, to, plan }, i) => {
    const { coin, leverage } = plan
    const next = runner.runs[i + 1]?.from ?? Infinity
    return tradesBetween(plan, from, to ?? now + 1).map((trade) => {
      const isLeft = to !== null && trade.exitTime > to
      const due = isLeft ? Math.max(trade.exitTime, next) : trade.exitTime
      const flat = runner.flatAt.find((time) => time >= trade.entryTime && time < due)
      const end = flat ?? due
      const open = end > now
      const ended = open || end !== trade.exitTime ? cutTrade(plan, trade, Math.min(end, now)) : trade
      // As at the exchange: its fees count once it has closed.
      const pnl = open ? ended.gross : ended.pnl
      return { ...ended, pnl, open, coin, leverage, endedBy: flat ? 'manual' : ended.endedBy }
    })
  })
}

/** How long the exchange takes to close everything. */
export const CLOSING_SECONDS = 4

/** Closes everything that is open, at once or after some seconds, and returns how many positions that are. */
export function flatten(runner: Runner, seconds = 0): number {
  const open = tradesOfRuns(runner).filter((trade) => trade.open).length
  if (open) runner.flatAt.push(nowSeconds() + seconds)
  return open
}
