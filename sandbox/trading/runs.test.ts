/*
 * Checks what tradesOfRuns makes of a position whose run ends while it is open. The planned trades
 * come from tradesBetween; afterPause replays one in a run of a minute, with or without a later
 * run, so that its end can be compared with the plan.
 */
import { expect, test } from 'vitest'
import { MARTINGALE, RANGE_GRID } from '../data/grids.ts'
import { findCoin } from '../market/coins.ts'
import { DAY, HOUR } from '../market/series.ts'
import { gridSettings } from '../strategies/rangeGrid.ts'
import { DEFAULT_SETTINGS, planOf } from '../strategies/settings.ts'
import { tradesOfRuns } from './runs.ts'
import { tradesBetween, type Plan, type Trade } from './trades.ts'

const NOW = Date.UTC(2027, 0, 2) / 1000
const PLAN = planOf('7', { ...DEFAULT_SETTINGS, exit_execution_mode: 'signal_close' }, null)
/**
 * Entries stop 15 days before NOW, so even a position held for the longest time, 14 days, has
 * ended by then.
 */
const trades = (plan: Plan) => tradesBetween(plan, NOW - 60 * DAY, NOW - 15 * DAY)

/** What becomes of a trade whose strategy is paused a minute after it, and has run again since some hours later. */
function afterPause(plan: Plan, { entryTime }: Trade, resumed?: number, next = plan) {
  // The run includes its first second, so it opens this trade. With no later run, nextSignal gives
  // Infinity.
  const runs = [{ from: entryTime, to: entryTime + 60, plan }]
  const again = resumed ? [{ from: entryTime + resumed, to: null, plan: next }] : []
  return tradesOfRuns({ runs: [...runs, ...again], flatAt: [] }, NOW)[0]!
}

/**
 * Leaves out fields such as leftAt, which a pause sets even if the exit stays the same.
 */
const endOf = ({ exitTime, pnl, endedBy }: Trade) => ({ exitTime, pnl, endedBy })

test('after a pause, a position ends at the same exits, but not on a signal', () => {
  const bySignal = trades(PLAN).filter(({ endedBy }) => endedBy === 'signal')
  const byExit = trades(PLAN).filter(({ endedBy }) => endedBy !== 'signal')
  expect(byExit.map((trade) => endOf(afterPause(PLAN, trade)))).toEqual(byExit.map(endOf))

  const left = bySignal.map((trade) => afterPause(PLAN, trade)).filter(({ open }) => !open)
  // Keeps the next check from passing on an empty list, since positions still open at NOW were
  // filtered out.
  expect(left.length).toBeGreaterThan(10)
  expect(left.filter(({ exitPrice, stop, target }) => exitPrice !== stop && exitPrice !== target)).toEqual([])
})

test('once its strategy runs again, a signal closes it, unless that trades another coin by now', () => {
  const [trade] = trades({ ...PLAN, takeProfit: 0, stopLoss: 0 }).filter((it) => it.endedBy === 'signal')
  const plan = { ...PLAN, takeProfit: 0, stopLoss: 0 }
  // Resumes an hour after the planned exit: that signal has passed, so the first entry of the new
  // run has to close the position.
  const gap = trade!.exitTime - trade!.entryTime + HOUR
  const left = afterPause(plan, trade!, gap)
  expect(left).toMatchObject({ open: false, endedBy: 'signal' })
  expect(left.exitTime).toBeGreaterThan(trade!.entryTime + gap)
  expect(afterPause(plan, trade!, gap, { ...plan, coin: findCoin('ETH/USDT')! }).open).toBe(true)
})

test('a strategy that ignores signals opens nothing more while it holds what a pause has left', () => {
  const plan = planOf('7', { ...DEFAULT_SETTINGS, exit_execution_mode: 'exchange_tpsl' }, null)
  for (const { entryTime } of trades(plan)) {
    const runs = [
      { from: entryTime, to: entryTime + 60, plan },
      { from: entryTime + 120, to: null, plan },
    ]
    const [first, second] = tradesOfRuns({ runs, flatAt: [] }, NOW)
    // If the first is still open, tradesOfRuns lets nothing else begin, and the missing second
    // trade counts as Infinity.
    expect(second?.entryTime ?? Infinity).toBeGreaterThanOrEqual(first!.exitTime)
  }
})

test('a pause adds nothing to a martingale, and its stop still counts', () => {
  const config = { ...MARTINGALE, add_thresholds_pct: [0.4, 1, 2], stop_loss_pct: 0.1 }
  const plan = planOf('7', { ...DEFAULT_SETTINGS, engine: 'martingale', martingale_config: config }, null)
  const left = trades(plan).map((trade) => afterPause(plan, trade))
  expect(trades(plan).some(({ batches }) => batches.length > 1)).toBe(true)
  expect(left.filter(({ batches }) => batches.length > 1)).toEqual([])
  // Zero digits allow a difference below 0.5, so the worst gross must lie between -12.1 and -11.1.
  expect(Math.min(...left.map(({ gross }) => gross))).toBeCloseTo(-11.6, 0)
})

test('a paused range grid ends its cycle by its limits', () => {
  const plan = planOf('7', { ...DEFAULT_SETTINGS, ...gridSettings(RANGE_GRID) }, null)
  const left = trades(plan).map((trade) => afterPause(plan, trade))
  // The time limit counts from the entry, not from the pause.
  expect(Math.max(...left.map(({ exitTime, entryTime }) => exitTime - entryTime))).toBe(48 * HOUR)
  expect(Math.max(...left.map(({ gross }) => gross))).toBeCloseTo(6, 0)
})
