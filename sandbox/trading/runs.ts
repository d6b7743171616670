import { nowSeconds, type Coin } from '../market/coins.ts'
import { cutTrade, leaveTrade, tradesBetween, type Plan, type Trade } from './trades.ts'

interface Run {
  from: number
  /** Null while it runs. */
  to: number | null
  /** The plan at the time: later changes don't rewrite the past. */
  plan: Plan
  /** On which of the user's accounts, if he may have several. Its positions stay there. */
  account?: number
}

/** Something that trades by a plan while it runs, at any exchange. */
export interface Runner {
  runs: Run[]
  /** The times at which all its positions are closed at once. This may be some seconds in the future. */
  flatAt: number[]
}

export interface RunTrade extends Trade {
  open: boolean
  /** Since then, only its exits look after it: its strategy was paused, or trades elsewhere. */
  leftAt?: number
  account?: number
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

/** What a martingale adds next to an open position. A pause withdraws that order. */
export const nextBatch = ({ levels, batches, leftAt }: RunTrade) =>
  leftAt ? undefined : levels[batches.length]

/** Whether an order that waited at the exchange has closed it. */
export const isByExit = ({ endedBy }: Trade) => endedBy === 'take_profit' || endedBy === 'stop_loss'

export const isRunning = (runner: Runner) => runner.runs.some((run) => run.to === null)

export function beginRun(runner: Runner, plan: Plan, account?: number) {
  if (!isRunning(runner)) runner.runs.push({ from: nowSeconds(), to: null, plan, account })
}

export function endRuns(runner: Runner) {
  for (const run of runner.runs) run.to ??= nowSeconds()
}

/** Whether a run looks after what another one holds: nobody does after a move to another coin or account. */
const isAlike = (one: Run, other: Run) => one.plan.coin === other.plan.coin && one.account === other.account

/** Until when signals can close what a run has opened: an edit while it runs ends one run and begins the next. */
function followedUntil(run: Run, later: Run[]): number {
  let { to } = run
  for (const next of later) {
    if (next.from !== to || !isAlike(run, next)) break
    to = next.to
  }
  return to ?? Infinity
}

/** When a signal closes what was left open by a pause, once the strategy runs again. */
function nextSignal({ exitTime, endedBy }: Trade, run: Run, later: Run[], now: number): number {
  const times = later
    .filter((next) => isAlike(run, next) && !next.plan.holds)
    .flatMap(({ from, to, plan }) => {
      const [entry] = tradesBetween(plan, from, to ?? now + 1)
      const isDue = endedBy === 'signal' && exitTime >= from && exitTime < (to ?? Infinity)
      return [...(isDue ? [exitTime] : []), ...(entry ? [entry.entryTime] : [])]
    })
  return Math.min(...times, Infinity)
}

/**
 * All trades so far, the oldest first. An open one looks as if it ended this second. Positions that are open when a run
 * ends stay open until they reach an exit, everything is closed at once, or a later run gets a signal.
 */
export function tradesOfRuns({ runs, flatAt }: Runner, now = nowSeconds()): RunTrade[] {
  const all: RunTrade[] = []
  for (const [i, run] of runs.entries()) {
    const { from, to, plan, account } = run
    const { coin, leverage } = plan
    const later = runs.slice(i + 1)
    const until = followedUntil(run, later)
    const held = all.filter((trade) => trade.coin === coin && trade.account === account)
    // One that ignores signals opens nothing while it holds something.
    const free = plan.holds ? Math.max(from, ...held.map((it) => (it.open ? Infinity : it.exitTime))) : from
    for (const planned of tradesBetween(plan, free, to ?? now + 1)) {
      const leftAt = planned.exitTime > until ? until : undefined
      const trade = leftAt
        ? leaveTrade(plan, planned, leftAt, nextSignal(planned, run, later, now), now)
        : planned
      const flat = flatAt.find((time) => time >= trade.entryTime && time < trade.exitTime)
      const end = flat ?? trade.exitTime
      const open = end > now
      const ended = open || flat ? cutTrade(plan, trade, Math.min(end, now)) : trade
      // As at the exchange: its fees count once it has closed.
      const pnl = open ? ended.gross : ended.pnl
      const endedBy = flat ? 'manual' : ended.endedBy
      all.push({ ...ended, pnl, open, leftAt, coin, leverage, account, endedBy })
    }
  }
  return all
}

/** How long the exchange takes to close everything. */
export const CLOSING_SECONDS = 4

/** Closes everything that is open, at once or after some seconds, and returns how many positions that are. */
export function flatten(runner: Runner, seconds = 0): number {
  const open = tradesOfRuns(runner).filter((trade) => trade.open).length
  if (open) runner.flatAt.push(nowSeconds() + seconds)
  return open
}
