/*
 * Turns the trades of strategies into order lists, log lines and figures. `ordersOf` expands each
 * trade into its orders and adds some refused ones, and both the lists and the logs build on it,
 * so an order has the same exchange id in either place. The rows are derived on request and not
 * stored here, which is why ids come from trade numbers and positions. Statistics take another
 * path: a library strategy reports its tested figures, an own one those of its closed trades.
 */
import type { Call, Text } from '../call.ts'
import { nowSeconds, type Coin } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { namedLibraryStrategy } from '../strategies/listed.ts'
import { orderHistory } from '../strategies/orderHistory.ts'
import {
  capitalOf,
  closedOnly,
  ownStrategies,
  ownStrategy,
  tradesOf,
  type LogLine,
  type OwnStrategy,
  type OwnTrade,
} from '../strategies/own.ts'
import { isoTime } from '../strategies/rows.ts'
import { libraryFigures } from '../strategies/tested.ts'
import { dayName } from '../strategies/wallet.ts'
import { decimal, figuresOf, round } from '../trading/figures.ts'
import { dealsOf, type Deal } from '../trading/runs.ts'

interface SentOrder extends Deal {
  trade: OwnTrade
  /** Tells the orders of a trade apart. */
  no: number
  /**
   * A refused order is reported as failed, without an exchange id or an opening price.
   */
  refused: boolean
}

/**
 * The orders that went to the exchange. Every seventh trade finds too little margin at first, and some succeed at the
 * second try.
 */
const ordersOf = (strategy: OwnStrategy) =>
  tradesOf(strategy).flatMap((trade, i): SentOrder[] => {
    // Keeps the numbers within a trade distinct: 0 is the refused try, 1 the first order, 2 the
    // closing one, and further openings start at 6, as `at` is 1 for the second deal.
    const orders = dealsOf(trade).map((deal, at) => {
      const no = deal.isClose ? 2 : at ? 5 + at : 1
      return { ...deal, trade, no, refused: false }
    })
    const [first] = orders
    // Applies to the indexes 3, 10, 17 and so on. The refused order copies the first one but is
    // dated 20 seconds earlier. As the index decides, the trades must keep their order for the
    // same ones to be affected.
    return i % 7 === 3 ? [{ ...first, time: first.time - 20, no: 0, refused: true }, ...orders] : orders
  })

/**
 * Trade 12345678 with order number 2 gives 3456782: the last six digits of the trade, then the
 * order.
 */
const numberOf = ({ trade, no }: SentOrder) => `${String(trade.no).slice(-6)}${no}`

const exchangeIdOf = (order: SentOrder) => `6${order.trade.strategy.id}${numberOf(order)}`

/** The orders that strategies sent, the latest first. `held` is the status of one whose position is still open. */
function tradeOrders(call: Call, strategies: OwnStrategy[], held = 'success') {
  const rows = strategies.flatMap(ordersOf).map((order) => {
    const { trade, isClose, time, price, size, refused } = order
    const { strategy, side, coin } = trade
    // Closing a long and opening a short both sell, which is what comparing the side with
    // `isClose` yields; the other two cases buy. For the status, a refusal goes before `held`, so
    // a failed try stays failed while its trade is open.
    return {
      id: `${strategy.id}${numberOf(order)}`,
      strategy_id: strategy.id,
      strategy_name: call.say(strategy.name),
      client_order_id: `tv-${strategy.id}-${numberOf(order)}`,
      symbol: `${coin.symbol}/USDT`,
      product_code: productCode(coin),
      order_side: (side === 'long') === isClose ? 'SELL' : 'BUY',
      side: isClose ? 'CLOSE' : 'OPEN',
      position_side: side.toUpperCase(),
      order_type: 'MARKET',
      price: String(price),
      size: decimal(size),
      margin_mode: 'ISOLATED',
      leverage: trade.leverage,
      status: refused ? 'failed' : trade.open ? held : 'success',
      upstream_order_id: refused ? '' : exchangeIdOf(order),
      upstream_msg: refused ? call.say(['可用保证金不足', 'Not enough margin available']) : '',
      source: 'strategy',
      created_at: isoTime(time),
      realized_pnl: isClose ? round(trade.gross, 4) : null,
      open_price: refused ? '' : String(isClose ? trade.entryPrice : price),
      close_price: isClose ? String(trade.exitPrice) : '',
    }
  })
  // Compares the times as text, which relies on `isoTime` writing them so that text order is time
  // order.
  return rows.sort((a, b) => b.created_at.localeCompare(a.created_at))
}

const productCode = (coin: Coin) => `cmt_${coin.pair.toLowerCase()}`

function myTradeOrders(call: Call) {
  // Any `date` other than 'yesterday' selects the current day, and no `date` at all returns every
  // order. The variable therefore holds the name of the day asked for.
  const today = dayName(nowSeconds() - (call.query.get('date') === 'yesterday' ? DAY : 0))
  const all = tradeOrders(call, ownStrategies(call.world, call.user.id), 'pending')
  const ofDay = all.filter((order) => dayName(Date.parse(order.created_at) / 1000) === today)
  return pageOf(call, call.query.get('date') ? ofDay : all)
}

const CLOSE_EVENTS: Record<string, string> = { take_profit: 'tp_triggered', stop_loss: 'sl_triggered' }

/** Written like the trading engine does: with the exchange's codes and bare figures. */
function logLine(order: SentOrder): LogLine {
  const { trade, isClose, time, refused } = order
  const position = `${trade.side.toUpperCase()} ${productCode(trade.coin)}`
  // Handled first, because a refused order carries the fields of a real one but must not show an
  // exchange id.
  if (refused) {
    const message = `order_failed: ORDER_MARGIN_AVAILABLE_AMOUNT_NOT_ENOUGH (code=FAILED_ORDER), ${position}`
    return { time, event: 'order_failed', level: 'error', message: [message, message] }
  }
  const id = `orderId=${exchangeIdOf(order)}`
  if (!isClose) {
    const message: Text = [`开仓 ${position} ${id}`, `Opened ${position} ${id}`]
    return { time, event: 'order_open', level: 'info', message }
  }
  const result = `${position} ${id}, pnl=${trade.pnl}, reason=${trade.endedBy}`
  // Reasons without an entry in the table are logged as a plain `order_close`.
  const event = CLOSE_EVENTS[trade.endedBy] ?? 'order_close'
  return { time, event, level: 'info', message: [`平仓 ${result}`, `Closed ${result}`] }
}

function logs(call: Call) {
  const strategy = ownStrategy(call)
  // A missing, unreadable or zero value falls back to 7 days.
  const days = Number(call.query.get('days')) || 7
  const since = nowSeconds() - days * DAY
  // Lines are numbered from the oldest and cut to the period only afterwards. If the first 60
  // lines are too old, the first one shown still ends in 000060, so a line has the same id
  // whichever period is asked for.
  const lines = [...strategy.log, ...ordersOf(strategy).map(logLine)]
    .sort((a, b) => a.time - b.time)
    // Counted from the first line, so that a line keeps its id when others follow.
    .map(({ time, message, ...line }, i) => ({
      id: `${strategy.id}${String(i).padStart(6, '0')}`,
      ...line,
      message: call.say(message),
      created_at: isoTime(time),
    }))
    .filter((line) => Date.parse(line.created_at) / 1000 > since)
  return pageOf(call, lines.reverse())
}

function stats(call: Call) {
  const library = namedLibraryStrategy(call)
  if (library) return { strategy_id: library.id, latest_backtest: libraryFigures(library) }
  const own = ownStrategy(call)
  // Open trades don't count, and without a closed one the answer holds null instead of figures.
  const trades = closedOnly(tradesOf(own))
  return {
    strategy_id: own.id,
    latest_backtest: trades.length ? figuresOf(trades, capitalOf(own), nowSeconds()) : null,
  }
}

const S = '/api/v1/strategies'

/**
 * `my` also fits the `{id}` of the other trade order path and stands ahead of it in the list.
 */
export const recordCalls = [
  get(`${S}/my/trade-orders`, 'required', myTradeOrders),
  get(`${S}/{id}/orders`, 'optional', orderHistory),
  get(`${S}/{id}/trade-orders`, 'required', (call) => pageOf(call, tradeOrders(call, [ownStrategy(call)]))),
  get(`${S}/{id}/logs`, 'required', logs),
  get(`${S}/{id}/stats`, 'required', stats),
]
