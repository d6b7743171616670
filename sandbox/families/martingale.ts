/*
 * Answers two requests about a martingale strategy: the state of the cycle now open, and the
 * history of closed cycles with totals. Both resolve the strategy through ownStrategy and derive
 * their answer from tradesOf. The live view compares a trade's levels, the planned entries, with
 * its batches, the entries made so far.
 */
import type { Call } from '../call.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { closedOnly, ownStrategy, tradesOf } from '../strategies/own.ts'
import { stopOf } from '../strategies/wallet.ts'
import { decimal, latestFirst, round } from '../trading/figures.ts'
import { nextBatch } from '../trading/runs.ts'

function runtime(call: Call) {
  const strategy = ownStrategy(call)
  const trade = tradesOf(strategy).find((it) => it.open)
  const stop = stopOf(call, strategy, trade)
  const common = { ...stop, add_blocked_reason: '', pending_orders: [] }
  if (!trade) return { status: 'IDLE', direction: null, total_size: '0', grid_status: [], ...common }

  const { levels, batches } = trade
  const next = nextBatch(trade)
  // Level 0 is the first entry, so the grid starts at level 1. With five levels and three batches,
  // rows 1 and 2 are FILLED; 3 and 4 are PENDING while nextBatch finds something, otherwise
  // CANCELLED. Slicing from Infinity then leaves no pending orders.
  return {
    ...common,
    status: 'ACTIVE',
    direction: trade.side.toUpperCase(),
    weighted_avg_price: trade.entryPrice,
    total_size: decimal(trade.size),
    next_add_price: next?.price ?? null,
    take_profit_price: trade.target,
    grid_status: levels.slice(1).map(({ price }, i) => ({
      batch_index: i + 1,
      price,
      status: i + 1 < batches.length ? 'FILLED' : next ? 'PENDING' : 'CANCELLED',
    })),
    pending_orders: levels.slice(next ? batches.length : Infinity).map(() => ({ order_status: 'NEW' })),
  }
}

function cycles(call: Call) {
  const closed = latestFirst(closedOnly(tradesOf(ownStrategy(call))))
  const rows = closed.map((trade) => ({
    cycle_id: String(trade.no),
    started_at_ms: trade.entryTime * 1000,
    closed_at_ms: trade.exitTime * 1000,
    direction: trade.side.toUpperCase(),
    batch_count: trade.batches.length,
    exit_reason: trade.endedBy,
    pnl_est: round(trade.pnl, 4),
  }))
  const sum = (pick: (row: (typeof rows)[number]) => number) =>
    rows.reduce((total, row) => total + pick(row), 0)
  // The summary covers the whole history, not just the page. Dividing by 1 when there are no rows
  // gives an average of 0 instead of NaN.
  return {
    ...pageOf(call, rows),
    summary: {
      total_cycles: rows.length,
      win_cycles: rows.filter((row) => row.pnl_est > 0).length,
      total_realized_pnl_est: round(sum((row) => row.pnl_est)),
      avg_batches: round(sum((row) => row.batch_count) / (rows.length || 1)),
    },
  }
}

export const martingaleCalls = [
  get('/api/v1/strategies/{id}/martingale/runtime', 'required', runtime),
  get('/api/v1/strategies/{id}/martingale/cycles', 'required', cycles),
]
