import type { Call } from '../call.ts'
import { roundPrice } from '../market/coins.ts'
import { MINUTE } from '../market/series.ts'
import { bodyPage } from '../paging.ts'
import { post } from '../router.ts'
import type { OwnTrade } from '../strategies/own.ts'
import { allTrades, liveAccount } from '../strategies/wallet.ts'
import { decimal } from '../trading/figures.ts'
import { contractIdOf, contractNames } from '../trading/contracts.ts'
import type { Batch } from '../trading/trades.ts'

/** The orders behind the user's trades, as WEEX reports them. It names their contracts by number. */

interface Shape {
  /** The last digit of its id. */
  no: number
  opens: boolean
  /** In seconds. */
  time: number
  type: string
  status?: string
  /** Without a price, it takes the best one available. */
  price?: number
  triggerPrice?: number
  /** The entry that it made; otherwise it is about the whole position. */
  batch?: Batch
}

/** The exchange names the strategy as long as it exists. */
export const strategyOf = (call: Call, { strategy }: OwnTrade) =>
  strategy.isDeleted ? {} : { strategyId: strategy.id, strategyName: call.say(strategy.name) }

function orderRow(call: Call, trade: OwnTrade, shape: Shape) {
  const { strategy, side, gross, leverage } = trade
  const { no, opens, time, type, status = 'FILLED', price, triggerPrice, batch } = shape
  const size = batch?.size ?? trade.size
  const fee = (trade.fee * size) / trade.size
  const isFilled = status === 'FILLED'
  return {
    // The same id as in the strategy's own record of its orders.
    id: `6${strategy.id}${String(trade.no).slice(-6)}${no}`,
    contractId: contractIdOf(trade.coin),
    ...strategyOf(call, trade),
    type,
    // An order that waits for a price names only the position.
    orderSide: status === 'UNTRIGGERED' ? undefined : (side === 'long') === opens ? 'BUY' : 'SELL',
    positionSide: side.toUpperCase(),
    legacyOrderDirection: `${opens ? 'open' : 'close'}_${side}`.toUpperCase(),
    price: price ? String(price) : '0',
    triggerPrice: triggerPrice && String(triggerPrice),
    size: decimal(size, 6),
    cumFillSize: isFilled ? decimal(size, 6) : '0',
    cumFillFee: isFilled ? decimal(fee / 2) : '0',
    latestFillPrice: isFilled ? String(opens ? (batch ?? trade.levels[0]).price : trade.exitPrice) : '0',
    cumRealizePnl: isFilled && !opens ? decimal(gross) : '0',
    status,
    cancelReason: status === 'CANCELED' ? 'USER_CANCELED' : undefined,
    timeInForce: type === 'MARKET' ? 'IMMEDIATE_OR_CANCEL' : 'GOOD_TIL_CANCEL',
    orderSource: 'API',
    leverage,
    createdTime: time * 1000,
    updatedTime: (status === 'CANCELED' ? time + MINUTE : time) * 1000,
  }
}

/** Some positions open with a limit order, some only after a limit order that was never filled. */
function openingShapes({ no, side, batches: [first, ...adds] }: OwnTrade): Shape[] {
  const { time, price } = first
  const tooGood = roundPrice(price * (side === 'long' ? 0.998 : 1.002))
  const missed = { no: 5, opens: true, time: time - 5 * MINUTE, price: tooGood, type: 'LIMIT' }
  return [
    ...(no % 4 === 1 ? [{ ...missed, status: 'CANCELED' }] : []),
    { no: 1, opens: true, time, batch: first, ...(no % 2 ? { type: 'MARKET' } : { type: 'LIMIT', price }) },
    ...adds.map((batch, i) => ({ no: 6 + i, opens: true, type: 'LIMIT', ...batch, batch })),
  ]
}

function closingShape(trade: OwnTrade): Shape {
  const shape = { no: 2, opens: false, time: trade.exitTime }
  const price = trade.exitPrice
  const reason = trade.endedBy
  if (reason === 'take_profit') return { ...shape, type: 'TAKE_PROFIT_MARKET', triggerPrice: price }
  return reason === 'stop_loss'
    ? { ...shape, type: 'STOP_LIMIT', triggerPrice: price, price }
    : { ...shape, type: 'MARKET' }
}

const ordersOf = (call: Call, trade: OwnTrade) =>
  [...openingShapes(trade), ...(trade.open ? [] : [closingShape(trade)])].map((shape) =>
    orderRow(call, trade, shape),
  )

/** The orders that will close an open position, at its target or at its stop. */
export function waitingOrders(call: Call, trade: OwnTrade) {
  const { target, stop, entryTime: time } = trade
  const shape = { opens: false, time, status: 'UNTRIGGERED' }
  return [
    ...(target
      ? [orderRow(call, trade, { ...shape, no: 3, type: 'TAKE_PROFIT_MARKET', triggerPrice: target })]
      : []),
    ...(stop
      ? [orderRow(call, trade, { ...shape, no: 4, type: 'STOP_LIMIT', triggerPrice: stop, price: stop })]
      : []),
  ]
}

/** The newest first. */
const allOrders = (call: Call) =>
  allTrades(call)
    .flatMap((trade) => ordersOf(call, trade))
    .sort((a, b) => b.createdTime - a.createdTime)

function orderHistory(call: Call) {
  liveAccount(call)
  const rows = allOrders(call)
  return { data_list: bodyPage(call, rows, 1), total: rows.length, contract_names: contractNames }
}

/** A limit order is filled in two steps. */
function fillsOf(order: ReturnType<typeof orderRow>) {
  const isMaker = order.type === 'LIMIT'
  return (isMaker ? [0.6, 0.4] : [1]).map((part, i) => {
    const size = decimal(Number(order.size) * part, 6)
    return {
      id: `${order.id}${i}`,
      order_id: order.id,
      match_time: order.createdTime + i * 700,
      fill_size: size,
      fill_value: decimal(Number(size) * Number(order.latestFillPrice), 12),
      realize_pnl: decimal(Number(order.cumRealizePnl) * part),
      fill_fee: decimal(Number(order.cumFillFee) * part),
      direction: isMaker ? 'Maker' : 'Taker',
    }
  })
}

function fills(call: Call) {
  liveAccount(call)
  const wanted = Array.isArray(call.body.contract_ids) ? call.body.contract_ids.map(String) : []
  const rows = allOrders(call)
    .filter((order) => order.status === 'FILLED')
    .filter((order) => !wanted.length || wanted.includes(order.contractId))
    .flatMap(fillsOf)
  return { data_list: bodyPage(call, rows, 1), total: rows.length }
}

export const weexOrderCalls = [
  post('/api/v1/exchange/weex/orders/history', 'required', orderHistory),
  post('/api/v1/exchange/weex/orders/fills', 'required', fills),
]
