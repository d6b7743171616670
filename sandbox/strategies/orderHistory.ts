import type { Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { limitOf, pageOf } from '../paging.ts'
import { decimal, endReason, latestFirst, round } from '../trading/figures.ts'
import { cutTrade, tradesBetween, type Trade } from '../trading/trades.ts'
import { findLibraryStrategy, type LibraryStrategy } from './library.ts'
import { visibleStrategy } from './marketplace.ts'
import { tradesOf, type OwnStrategy } from './own.ts'
import { shanghaiTime } from './rows.ts'
import { marginOf } from './settings.ts'

type HistoryTrade = Trade & { open?: boolean }

/**
 * A strategy's trades as anybody may see them: for the library from its signals, for the user's own as they really
 * went.
 */
export function orderHistory(call: Call) {
  const since = nowSeconds() - limitOf(call, 7, 365, 'days') * DAY
  const { trades, symbol, timeframe, margin, inBatches } = historyOf(call, since)
  const direction = call.query.get('direction')
  const status = call.query.get('status')
  const rows = latestFirst(trades)
    .map((trade) => ({
      id: String(trade.no),
      symbol,
      timeframe,
      direction: trade.side,
      status: statusOf(trade, margin),
      exit_reason: trade.open ? 'holding' : endReason(trade),
      entry_time: shanghaiTime(trade.entryTime),
      exit_time: trade.open ? null : shanghaiTime(trade.exitTime),
      entry_price: trade.entryPrice,
      exit_price: trade.open ? null : trade.exitPrice,
      hold_minutes: Math.round((trade.exitTime - trade.entryTime) / 60),
      gross_pnl: round(trade.gross, 4),
      pnl: round(trade.pnl, 4),
      return_pct: round((trade.pnl / margin) * 100),
      batches: inBatches ? batchesOf(trade) : undefined,
    }))
    .filter((row) => !direction || direction === 'all' || row.direction === direction)
  const count = (name: string) => rows.filter((row) => row.status === name).length
  const [win, lose, flat] = ['win', 'lose', 'flat'].map(count)
  const summary = { total: rows.length, win, lose, flat, win_rate: round((win / (win + lose || 1)) * 100) }
  const shown = rows.filter((row) => !status || status === 'all' || row.status === status)
  return { ...pageOf(call, shown), summary }
}

function historyOf(call: Call, since: number) {
  const library = findLibraryStrategy(call.params.id)
  if (library) {
    return {
      trades: signalledTrades(library, since),
      symbol: `${library.coin.symbol}/USDT`,
      timeframe: library.method.timeframe,
      margin: library.edition.margin,
      inBatches: library.method.ladder === 'martingale',
    }
  }
  const own = visibleStrategy(call)
  return {
    trades: tradesOf(own).filter((trade) => trade.entryTime >= since),
    symbol: own.settings.symbol,
    timeframe: own.settings.timeframe,
    margin: marginOf(own.settings),
    inBatches: isLadder(own),
  }
}

/** Whether it enters in several batches. Range grids have a model of their own. */
export function isLadder({ settings }: OwnStrategy): boolean {
  const ladder = settings.martingale_config as { execution_model?: string } | null | undefined
  return Boolean(ladder && !ladder.execution_model)
}

function signalledTrades({ plan }: LibraryStrategy, since: number): HistoryTrade[] {
  const now = nowSeconds()
  return tradesBetween(plan, since, now).map((trade) =>
    trade.exitTime > now ? { ...cutTrade(plan, trade, now), open: true } : trade,
  )
}

function statusOf(trade: HistoryTrade, margin: number) {
  if (trade.open) return 'open'
  if (Math.abs(trade.pnl) < margin / 1000) return 'flat'
  return trade.pnl > 0 ? 'win' : 'lose'
}

/** Each entry is 1% worse than the previous one and half as large again. Their average is the entry price. */
export function batchesOf({ no, side, size, entryPrice, entryTime, exitTime }: Trade) {
  const shares = [1, 1.5, 2.25, 3.375].slice(0, 1 + (no % 4))
  const whole = shares.reduce((sum, share) => sum + share, 0)
  const step = side === 'long' ? -0.01 : 0.01
  const depth = shares.reduce((sum, share, i) => sum + share * i * step, 0) / whole
  return shares.map((share, i) => ({
    batch_index: i,
    price: round((entryPrice * (1 + i * step)) / (1 + depth), 6),
    size: decimal((size * share) / whole),
    filled_at_ms: (entryTime + ((exitTime - entryTime) * i) / 5) * 1000,
  }))
}
