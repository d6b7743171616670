import type { Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { findLibraryStrategy } from '../strategies/library.ts'
import { capitalOf, closedOnly, ownStrategy, tradesOf, type OwnTrade } from '../strategies/own.ts'
import { CAPITAL, isoTime, libraryTrades } from '../strategies/rows.ts'
import { allTrades, dayName } from '../strategies/wallet.ts'
import { decimal, endReason, figuresOf, latestFirst, round } from '../trading/figures.ts'
import type { Trade } from '../trading/trades.ts'

/** The orders that strategies sent, the latest first. */
function tradeOrders(call: Call, trades: OwnTrade[]) {
  const rows = trades.flatMap((trade) => {
    const { strategy, side, coin } = trade
    const order = (end: 'OPEN' | 'CLOSE') => ({
      id: `${strategy.id}${String(trade.no).slice(-6)}${end === 'OPEN' ? 1 : 2}`,
      strategy_id: strategy.id,
      strategy_name: call.say(strategy.name),
      client_order_id: `tv-${strategy.id}-${trade.no}-${end.toLowerCase()}`,
      symbol: `${coin.symbol}/USDT`,
      product_code: `cmt_${coin.pair.toLowerCase()}`,
      order_side: (side === 'long') === (end === 'OPEN') ? 'BUY' : 'SELL',
      side: end,
      position_side: side.toUpperCase(),
      order_type: 'MARKET',
      price: String(end === 'OPEN' ? trade.entryPrice : trade.exitPrice),
      size: decimal(trade.size),
      margin_mode: 'ISOLATED',
      leverage: trade.leverage,
      status: 'success',
      upstream_order_id: `6${trade.no}${strategy.id}`,
      upstream_msg: '',
      source: 'strategy',
      created_at: isoTime(end === 'OPEN' ? trade.entryTime : trade.exitTime),
      realized_pnl: end === 'OPEN' ? null : round(trade.pnl, 4),
      open_price: String(trade.entryPrice),
      close_price: end === 'OPEN' ? '' : String(trade.exitPrice),
    })
    return trade.open ? [order('OPEN')] : [order('OPEN'), order('CLOSE')]
  })
  return rows.sort((a, b) => b.created_at.localeCompare(a.created_at))
}

function myTradeOrders(call: Call) {
  const today = dayName(nowSeconds() - (call.query.get('date') === 'yesterday' ? DAY : 0))
  const all = tradeOrders(call, allTrades(call))
  const ofDay = all.filter((order) => dayName(Date.parse(order.created_at) / 1000) === today)
  return pageOf(call, call.query.get('date') ? ofDay : all)
}

/** The trades of a strategy as anybody may see them: of the library by its signals, of one's own as they went. */
function orderHistory(call: Call) {
  const library = findLibraryStrategy(call.params.id)
  const trades: (Trade & { open?: boolean })[] = library
    ? libraryTrades(library)
    : tradesOf(ownStrategy(call))
  const { symbol, timeframe, margin } = library
    ? {
        symbol: `${library.coin.symbol}/USDT`,
        timeframe: library.method.timeframe,
        margin: library.edition.margin,
      }
    : { ...ownStrategy(call).settings, margin: Number(ownStrategy(call).settings.initial_margin) || 100 }
  const direction = call.query.get('direction')
  const status = call.query.get('status')
  const rows = latestFirst(trades)
    .map((trade) => ({
      id: String(trade.no),
      symbol,
      timeframe,
      direction: trade.side,
      status: trade.open ? 'open' : trade.pnl > 0 ? 'win' : 'lose',
      exit_reason: trade.open ? 'holding' : endReason(trade),
      entry_time: isoTime(trade.entryTime),
      exit_time: trade.open ? null : isoTime(trade.exitTime),
      entry_price: trade.entryPrice,
      exit_price: trade.open ? null : trade.exitPrice,
      hold_minutes: Math.round((trade.exitTime - trade.entryTime) / 60),
      gross_pnl: round(trade.gross, 4),
      pnl: round(trade.pnl, 4),
      return_pct: round((trade.pnl / margin) * 100),
    }))
    .filter((row) => !direction || direction === 'all' || row.direction === direction)
  const win = rows.filter((row) => row.status === 'win').length
  const lose = rows.filter((row) => row.status === 'lose').length
  const summary = { total: rows.length, win, lose, flat: 0, win_rate: round((win / (win + lose || 1)) * 100) }
  const shown = rows.filter((row) => !status || status === 'all' || row.status === status)
  return { ...pageOf(call, shown), summary }
}

function logs(call: Call) {
  const strategy = ownStrategy(call)
  const days = Number(call.query.get('days')) || 7
  const since = nowSeconds() - days * DAY
  const orders = tradesOf(strategy).flatMap((trade) => {
    const name = `${trade.coin.symbol}/USDT`
    const opened = { time: trade.entryTime, event: 'order_open', level: 'info' }
    const closed = { time: trade.exitTime, event: 'order_close', level: 'info' }
    return [
      {
        ...opened,
        message: `${name} ${trade.side.toUpperCase()} size=${decimal(trade.size)} price=${trade.entryPrice}`,
      },
      ...(trade.open
        ? []
        : [{ ...closed, message: `${name} reason=${endReason(trade)} pnl=${round(trade.pnl)}` }]),
    ]
  })
  const lines = [...strategy.log.map((line) => ({ ...line, message: call.say(line.message) })), ...orders]
    .filter((line) => line.time > since)
    .sort((a, b) => b.time - a.time)
    .map(({ time, ...line }, i) => ({
      id: `${strategy.id}-${time}-${i}`,
      ...line,
      created_at: isoTime(time),
    }))
  return pageOf(call, lines)
}

function stats(call: Call) {
  const library = findLibraryStrategy(call.params.id)
  const own = library ? null : ownStrategy(call)
  const trades = own ? closedOnly(tradesOf(own)) : libraryTrades(library!)
  return {
    strategy_id: call.params.id,
    latest_backtest: figuresOf(trades, own ? capitalOf(own) : CAPITAL, nowSeconds()),
  }
}

const S = '/api/v1/strategies'

export const recordCalls = [
  get(`${S}/my/trade-orders`, 'required', myTradeOrders),
  get(`${S}/{id}/orders`, 'optional', orderHistory),
  get(`${S}/{id}/trade-orders`, 'required', (call) =>
    pageOf(call, tradeOrders(call, tradesOf(ownStrategy(call)))),
  ),
  get(`${S}/{id}/logs`, 'required', logs),
  get(`${S}/{id}/stats`, 'required', stats),
]
