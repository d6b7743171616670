/*
 * Builds the performance report of one strategy: summary figures, equity curve, open positions and
 * closed trades. The trades are first adjusted to the scenario's fee setting, and everything
 * computed from closed trades starts from that adjusted list. The requested window narrows the
 * curve and the trade list, while the summary covers the whole history. One value of now is taken
 * at the start and passed along, so the parts of the report agree on the time.
 */
import type { Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { get } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import {
  capitalOf,
  closedOnly,
  ownStrategy,
  tradesOf,
  type OwnStrategy,
  type OwnTrade,
} from '../strategies/own.ts'
import { isoTime } from '../strategies/rows.ts'
import { decimal, equityCurve, figuresOf, latestFirst, round } from '../trading/figures.ts'
import { markOf } from '../trading/marks.ts'

/** How far the curve is below its highest point so far, in percent. */
function fallAt(curve: { equity: number }[], at: number) {
  // Points after this one are ignored, so a later high does not change an earlier drawdown. After
  // a peak of 120, an equity of 90 is 25 percent down, and a new high gives 0.
  const peak = Math.max(...curve.slice(0, at + 1).map((point) => point.equity))
  return round((1 - curve[at].equity / peak) * 100)
}

const WINDOWS: Record<string, number> = { '7d': 7, '30d': 30, '90d': 90 }

/** The equity from a given time until now, starting with its value at that time. */
function curveSince(closed: OwnTrade[], capital: number, since: number, now: number) {
  // Without closed trades there is no first entry time to start the curve from.
  if (!closed.length) return []
  // The curve is built from the full history and cut afterwards, so the window opens with the
  // profit made before it.
  const all = equityCurve(closed, capital, closed[0].entryTime)
  // With points at 100, 200 and 300 and a start at 250, the value from 200 is moved to 250, then
  // come 300 and now. A start before the first point adds nothing in front.
  const before = all.filter((point) => point.time <= since).at(-1)
  return [
    ...(before ? [{ ...before, time: since }] : []),
    ...all.filter((point) => point.time > since),
    { time: now, equity: all.at(-1)!.equity },
  ]
}

/** A martingale position with the orders that built it. */
function cycleOf(trade: OwnTrade) {
  // Spread first in each order, so the closing one can replace LIMIT with MARKET.
  const order = { order_type: 'LIMIT', order_status: 'FILLED' }
  return {
    type: 'cycle',
    batch_count: trade.batches.length,
    orders: [
      ...trade.batches.map(({ time, price, size }, i) => ({
        ...order,
        action: 'OPEN',
        batch_index: i,
        order_price: String(price),
        fill_price: String(price),
        filled_size: decimal(size),
        filled_at: isoTime(time),
      })),
      {
        ...order,
        action: 'CLOSE',
        order_type: 'MARKET',
        order_price: null,
        fill_price: String(trade.exitPrice),
        filled_size: decimal(trade.size),
        filled_at: isoTime(trade.exitTime),
      },
    ],
  }
}

const positionRow = (call: Call, strategy: OwnStrategy, open: OwnTrade[]) => ({
  status: call.say(['持仓中', 'Holding']),
  items: open.map((trade) => {
    const { price, pnl, rate } = markOf(call, trade)
    return {
      symbol: strategy.settings.symbol,
      side: trade.side.toUpperCase(),
      size: decimal(trade.size),
      entry_price: trade.entryPrice,
      mark_price: price,
      unrealized_pnl: round(pnl, 4),
      roe_pct: round(rate),
      opened_at: isoTime(trade.entryTime),
      leverage: trade.leverage,
    }
  }),
})

function performance(call: Call) {
  const now = nowSeconds()
  const strategy = ownStrategy(call)
  // Without a window the report covers seven days. A value that is not in WINDOWS gives no number
  // of days, and since becomes 0, which means the whole history.
  const days = WINDOWS[call.query.get('window') ?? '7d']
  const since = days ? now - days * DAY : 0
  const includesFees = scenarioOf(call.world).fees === 'included'
  // Without fees, pnl is replaced by the gross result on a copy, so figures, curve and profit or
  // loss labels follow from the same number and the trade itself keeps its fee.
  const trades = tradesOf(strategy, now).map((trade) =>
    includesFees ? trade : { ...trade, fee: 0, pnl: trade.gross },
  )
  const closed = closedOnly(trades)
  const open = trades.filter((trade) => trade.open)
  const capital = capitalOf(strategy)
  const figures = figuresOf(closed, capital, now)
  const curve = curveSince(closed, capital, since, now)
  // A run without an end is still going and counts up to now. The sum is in seconds; 36 hours make
  // 1.5 days, which the summary shows as day 2.
  const running = strategy.runs.reduce((sum, { from, to }) => sum + (to ?? now) - from, 0)
  // Equity of 11,000 on a capital of 10,000 gives a nav of 1.1 and a return of 10 percent. The
  // drawdown looks only at points inside the window. A closed trade with a pnl of exactly 0 counts
  // as a loss, and pnl is null when fees are left out, although return_pct still uses the gross
  // result.
  return {
    strategy_name: call.say(strategy.name),
    last_updated_at: isoTime(now),
    summary: {
      total_return_pct: figures.total_return,
      return_30d_pct: figures.return_30d,
      return_7d_pct: figures.return_7d,
      max_drawdown_pct: figures.max_drawdown,
      win_rate_pct: closed.length ? figures.win_rate : null,
      payoff_ratio: figures.profit_factor,
      total_trade_count: closed.length,
      realized_pnl: figures.total_pnl,
      running_days: Math.floor(running / DAY) + 1,
    },
    performance: {
      initial_equity: capital,
      series: curve.map(({ time, equity }, i) => ({
        captured_at: isoTime(time),
        nav: round(equity / capital, 6),
        return_pct: round((equity / capital - 1) * 100),
        drawdown_pct: fallAt(curve, i),
        equity_usdt: equity,
      })),
    },
    data_quality: {
      fees_included: includesFees,
      funding_included: false,
      all_attributed_trades_included: true,
    },
    // It is left out while nothing is open.
    ...(open.length > 0 && { position: positionRow(call, strategy, open) }),
    trades: latestFirst(closed.filter((trade) => trade.exitTime > since)).map((trade) => ({
      id: String(trade.no),
      symbol: strategy.settings.symbol,
      side: trade.side,
      result: trade.pnl > 0 ? 'profit' : 'loss',
      exit_reason: trade.endedBy,
      opened_at: isoTime(trade.entryTime),
      closed_at: isoTime(trade.exitTime),
      entry_price: trade.entryPrice,
      close_price: trade.exitPrice,
      size: decimal(trade.size),
      hold_minutes: Math.round((trade.exitTime - trade.entryTime) / 60),
      fee: round(trade.fee, 4),
      gross_pnl: round(trade.gross, 4),
      pnl: includesFees ? round(trade.pnl, 4) : null,
      return_pct: round((trade.pnl / trade.margin) * 100),
      ...(trade.levels.length > 1 && cycleOf(trade)),
    })),
  }
}

export const performanceCalls = [get('/api/v1/strategies/{id}/performance', 'required', performance)]
