import { nowSeconds, type Coin } from '../market/coins.ts'
import { cutTrade, tradesBetween, type Plan, type Trade } from './trades.ts'

/** Something that trades by a plan while it runs, on whatever exchange. */
export interface Runner {
  runs: {
    from: number
    /** Open while it runs. */
    to: number | null
    /** As it was set then: a later change doesn't rewrite the past. */
    plan: Plan
  }[]
  /** When all its positions are closed at once; this may lie some seconds ahead. */
  flatAt: number[]
}

export interface RunTrade extends Trade {
  open: boolean
  coin: Coin
  /** USDT that it binds. */
  margin: number
  leverage: number
}

export const isRunning = (runner: Runner) => runner.runs.some((run) => run.to === null)

export function beginRun(runner: Runner, plan: Plan) {
  if (!isRunning(runner)) runner.runs.push({ from: nowSeconds(), to: null, plan })
}

export function endRuns(runner: Runner) {
  for (const run of runner.runs) run.to ??= nowSeconds()
}

/**
 * All trades up to now, oldest first; an open one stands as if it ended this second. What is open when a run ends stays
 * so, until all is closed at once or the next run looks after it.
 */
export function tradesOfRuns(runner: Runner, now = nowSeconds()): RunTrade[] {
  return runner.runs.flatMap(({ from, to, plan }, i) => {
    const { coin, margin, leverage } = plan
    const next = runner.runs[i + 1]?.from ?? Infinity
    return tradesBetween(plan, from, to ?? now + 1).map((trade) => {
      const isLeft = to !== null && trade.exitTime > to
      const due = isLeft ? Math.max(trade.exitTime, next) : trade.exitTime
      const end = runner.flatAt.find((time) => time >= trade.entryTime && time < due) ?? due
      const open = end > now
      const ended = open || end !== trade.exitTime ? cutTrade(plan, trade, Math.min(end, now)) : trade
      return { ...ended, open, coin, margin, leverage }
    })
  })
}

/** Closes what is open, and tells how many positions that were. */
export function flatten(runner: Runner): number {
  const open = tradesOfRuns(runner).filter((trade) => trade.open).length
  if (open) runner.flatAt.push(nowSeconds())
  return open
}
