/*
 * Turns one strategy's trades into a page of rows and a win and loss summary. A library strategy
 * is looked up first and a user's own one second, and both reach the row builder in the same
 * shape. The direction filter comes before the summary and the status filter after it, so the
 * tally stays the same whichever status is asked for.
 */
import type { Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { limitOf, pageOf } from '../paging.ts'
import { decimal, latestFirst, round } from '../trading/figures.ts'
import type { Batch } from '../trading/trades.ts'
import { namedLibraryStrategy } from './listed.ts'
import { visibleStrategy } from './marketplace.ts'
import { tradesOf } from './own.ts'
import { isoTime, shanghaiTime } from './rows.ts'
import { signalledTrades, type SignalledTrade } from './tested.ts'

/**
 * A strategy's trades as anybody may see them: for the library from its signals, for the user's own as they really
 * went.
 */
export function orderHistory(call: Call) {
  // The cut-off applies to the entry time, so a trade entered before it is left out even if it
  // closed later.
  const since = nowSeconds() - limitOf(call, 7, 365, 'days') * DAY
  const { trades, symbol, timeframe } = historyOf(call, since)
  const direction = call.query.get('direction')
  const status = call.query.get('status')
  // Each names its zone. For every other strategy, that is UTC.
  const timeText = Number(call.params.id) % 2 ? isoTime : shanghaiTime
  const rows = latestFirst(trades)
    .map((trade) => ({
      id: String(trade.no),
      symbol,
      timeframe,
      direction: trade.side,
      status: statusOf(trade),
      exit_reason: trade.open ? 'holding' : trade.endedBy,
      entry_time: timeText(trade.entryTime),
      exit_time: trade.open ? null : timeText(trade.exitTime),
      entry_price: trade.entryPrice,
      exit_price: trade.open ? null : trade.exitPrice,
      hold_minutes: Math.round((trade.exitTime - trade.entryTime) / 60),
      gross_pnl: round(trade.gross, 4),
      pnl: round(trade.pnl, 4),
      return_pct: round((trade.pnl / trade.margin) * 100),
      batches: trade.levels.length > 1 ? trade.batches.map(batchRow) : undefined,
    }))
    .filter((row) => !direction || direction === 'all' || row.direction === direction)
  const count = (name: string) => rows.filter((row) => row.status === name).length
  const [win, lose, flat] = ['win', 'lose', 'flat'].map(count)
  // Open and flat trades count in the total but not in the win rate: 3 wins, 1 loss and 2 flat
  // give 75. The fallback to 1 yields 0 instead of NaN without wins and losses.
  const summary = { total: rows.length, win, lose, flat, win_rate: round((win / (win + lose || 1)) * 100) }
  const shown = rows.filter((row) => !status || status === 'all' || row.status === status)
  return { ...pageOf(call, shown), summary }
}

function historyOf(call: Call, since: number) {
  const library = namedLibraryStrategy(call)
  if (library) {
    return {
      trades: signalledTrades(library).filter((trade) => trade.entryTime >= since),
      symbol: `${library.coin.symbol}/USDT`,
      timeframe: library.method.timeframe,
    }
  }
  const own = visibleStrategy(call)
  return {
    trades: tradesOf(own).filter((trade) => trade.entryTime >= since),
    symbol: own.settings.symbol,
    timeframe: own.settings.timeframe,
  }
}

function statusOf({ open, pnl, margin }: SignalledTrade) {
  if (open) return 'open'
  // Must come before the sign check. On a margin of 400, a result strictly within 0.4 either way
  // is flat, and exactly 0.4 is a win.
  if (Math.abs(pnl) < margin / 1000) return 'flat'
  return pnl > 0 ? 'win' : 'lose'
}

const batchRow = ({ time, price, size }: Batch, at: number) => ({
  batch_index: at,
  price,
  size: decimal(size),
  filled_at_ms: time * 1000,
})
