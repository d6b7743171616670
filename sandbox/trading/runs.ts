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

/** All trades up to now, oldest first; an open one stands as if it ended this second. */
export function tradesOfRuns(runner: Runner, now = nowSeconds()): RunTrade[] {
  return runner.runs.flatMap(({ from, to, plan }) =>
    tradesBetween(plan, from, to ?? now + 1).map((trade) => {
      const flat = runner.flatAt.find(
        (time) => time <= now && time >= trade.entryTime && time < trade.exitTime,
      )
      const open = flat === undefined && trade.exitTime > now
      const { coin, margin, leverage } = plan
      return { ...(flat || open ? cutTrade(plan, trade, flat ?? now) : trade), open, coin, margin, leverage }
    }),
  )
}

/** Closes what is open, and tells how many positions that were. */
export function flatten(runner: Runner): number {
  const open = tradesOfRuns(runner).filter((trade) => trade.open).length
  if (open) runner.flatAt.push(nowSeconds())
  return open
}
