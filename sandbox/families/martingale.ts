import type { Call } from '../call.ts'
import { MARTINGALE } from '../data/grids.ts'
import { roundPrice } from '../market/coins.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { closedOnly, ownStrategy, tradesOf, type OwnStrategy, type OwnTrade } from '../strategies/own.ts'
import { connectedAccount, balanceOf } from '../strategies/wallet.ts'
import { decimal, endReason, latestFirst, round } from '../trading/figures.ts'

const configOf = (strategy: OwnStrategy) => ({
  ...MARTINGALE,
  ...(strategy.settings.martingale_config as Partial<typeof MARTINGALE> | undefined),
})

/** How far the price has moved against a trade, in percent. */
const against = (trade: OwnTrade, price: number) =>
  ((trade.entryPrice - price) / trade.entryPrice) * (trade.side === 'long' ? 100 : -100)

function runtime(call: Call) {
  const strategy = ownStrategy(call)
  const { add_thresholds_pct, take_profit_pct, stop_loss_pct } = configOf(strategy)
  const trade = tradesOf(strategy).find((it) => it.open)
  const account = connectedAccount(call)
  const equity = account ? balanceOf(call, account).total : 0
  const common = {
    equity_snapshot: equity,
    stop_loss_budget_usdt: round((equity * stop_loss_pct) / 100),
    add_blocked_reason: '',
    pending_orders: [],
  }
  if (!trade) return { status: 'IDLE', direction: null, total_size: '0', grid_status: [], ...common }

  const turn = trade.side === 'long' ? -1 : 1
  const at = (percent: number) => roundPrice(trade.entryPrice * (1 + (turn * percent) / 100))
  const grid = add_thresholds_pct.map((threshold, i) => ({
    batch_index: i + 1,
    price: at(threshold),
    status: against(trade, trade.exitPrice) >= threshold ? 'FILLED' : 'PENDING',
  }))
  return {
    status: 'ACTIVE',
    direction: trade.side.toUpperCase(),
    weighted_avg_price: trade.entryPrice,
    total_size: decimal(trade.size),
    next_add_price: grid.find((level) => level.status === 'PENDING')?.price ?? null,
    take_profit_price: at(-take_profit_pct / trade.leverage),
    stop_loss_price: at(stop_loss_pct * 2),
    grid_status: grid,
    ...common,
    pending_orders: grid.filter((level) => level.status === 'PENDING').map(() => ({ order_status: 'NEW' })),
  }
}

function cycles(call: Call) {
  const closed = latestFirst(closedOnly(tradesOf(ownStrategy(call))))
  const rows = closed.map((trade) => ({
    cycle_id: String(trade.no),
    started_at_ms: trade.entryTime * 1000,
    closed_at_ms: trade.exitTime * 1000,
    direction: trade.side.toUpperCase(),
    batch_count: 1 + (trade.no % 3),
    exit_reason: endReason(trade),
    pnl_est: round(trade.pnl, 4),
  }))
  const sum = (pick: (row: (typeof rows)[number]) => number) =>
    rows.reduce((total, row) => total + pick(row), 0)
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
