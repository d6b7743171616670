import type { Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { findLibraryStrategy } from '../strategies/library.ts'
import { orderHistory } from '../strategies/orderHistory.ts'
import { capitalOf, closedOnly, ownStrategy, tradesOf, type OwnTrade } from '../strategies/own.ts'
import { CAPITAL, isoTime, libraryTrades } from '../strategies/rows.ts'
import { allTrades, dayName } from '../strategies/wallet.ts'
import { decimal, endReason, figuresOf, round } from '../trading/figures.ts'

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
    latest_backtest: trades.length ? figuresOf(trades, own ? capitalOf(own) : CAPITAL, nowSeconds()) : null,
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
