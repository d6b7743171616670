import type { Call } from '../call.ts'
import { priceOf } from '../market/coins.ts'
import { get, post } from '../router.ts'
import type { OwnTrade } from '../strategies/own.ts'
import { allTrades, liveAccount } from '../strategies/wallet.ts'
import { decimal } from '../trading/figures.ts'

/** The exchange's own numbers for its contracts. */
const CONTRACT_IDS: Record<string, string> = {
  BTCUSDT: '10000001',
  ETHUSDT: '10000002',
  SOLUSDT: '10000006',
  XRPUSDT: '10000012',
  DOGEUSDT: '10000014',
}

const contractNames = Object.fromEntries(
  Object.entries(CONTRACT_IDS).map(([pair, id]) => [id, pair.replace('USDT', '/USDT')]),
)

const orderId = (trade: OwnTrade, side: 'open' | 'close') =>
  `${trade.strategy.id}${String(trade.no).slice(-6)}${side === 'open' ? 1 : 2}`

/** A position as the exchange tells it, open or closed. */
function positionRow(call: Call, trade: OwnTrade) {
  const { strategy, side, size, entryPrice, exitPrice, pnl, gross, fee, leverage, margin } = trade
  const { pair } = trade.coin
  const rate = decimal((pnl / margin) * 100, 2)
  const common = {
    id: orderId(trade, 'open'),
    symbol: pair,
    contractId: CONTRACT_IDS[pair],
    strategyId: strategy.id,
    strategyName: call.say(strategy.name),
    side: side.toUpperCase(),
    leverage,
    marginMode: 'ISOLATED',
    separatedMode: 'SEPARATED',
    openAvgPrice: String(entryPrice),
    openTime: trade.entryTime * 1000,
    cumOpenSize: decimal(size),
    cumOpenValue: decimal(size * entryPrice, 2),
    cumOpenFee: decimal(fee / 2),
  }
  if (!trade.open) {
    return {
      ...common,
      size: '0',
      closePrice: String(exitPrice),
      cumCloseSize: decimal(size),
      cumCloseValue: decimal(size * exitPrice, 2),
      cumCloseFee: decimal(fee / 2),
      cumFundingFee: '0',
      realizePnl: decimal(gross),
      profitRate: rate,
      closeTime: trade.exitTime * 1000,
    }
  }
  const cushion = (0.9 / leverage) * (side === 'long' ? -1 : 1)
  return {
    ...common,
    size: decimal(size),
    openValue: decimal(size * entryPrice, 2),
    markPrice: String(priceOf(trade.coin)),
    liquidationPrice: decimal(entryPrice * (1 + cushion), 2),
    breakEvenPrice: decimal(entryPrice * (1 + (side === 'long' ? 0.0004 : -0.0004)), 2),
    unrealizedPnl: decimal(pnl),
    returnRate: rate,
    positionMargin: decimal(margin, 2),
    marginRatio: decimal(0.4 / leverage),
    closeAvailableSize: decimal(size),
  }
}

/** The orders of trades, the latest first: one that opened each, and one that closed it. */
function orderRows(call: Call, trades: OwnTrade[]) {
  const rows = trades.flatMap((trade) => {
    const { strategy, side, size, fee, gross } = trade
    const { pair } = trade.coin
    const order = (end: 'open' | 'close') => {
      const price = String(end === 'open' ? trade.entryPrice : trade.exitPrice)
      const time = (end === 'open' ? trade.entryTime : trade.exitTime) * 1000
      return {
        id: orderId(trade, end),
        symbol: pair,
        contractId: CONTRACT_IDS[pair],
        strategyId: strategy.id,
        strategyName: call.say(strategy.name),
        type: 'MARKET',
        orderSide: (side === 'long') === (end === 'open') ? 'BUY' : 'SELL',
        positionSide: side.toUpperCase(),
        legacyOrderDirection: `${end}_${side}`.toUpperCase(),
        price: '0',
        size: decimal(size),
        cumFillSize: decimal(size),
        cumFillFee: decimal(fee / 2),
        latestFillPrice: price,
        cumRealizePnl: end === 'open' ? '0' : decimal(gross),
        status: 'FILLED',
        timeInForce: 'IMMEDIATE_OR_CANCEL',
        orderSource: 'API',
        leverage: trade.leverage,
        createdTime: time,
        updatedTime: time,
      }
    }
    return trade.open ? [order('open')] : [order('open'), order('close')]
  })
  return rows.sort((a, b) => b.createdTime - a.createdTime)
}

function snapshot(call: Call) {
  liveAccount(call)
  const open = allTrades(call).filter((trade) => trade.open)
  return {
    positions: open.map((trade) => positionRow(call, trade)),
    orders: [],
    contract_names: contractNames,
  }
}

/** A page as the exchange asks for it in the body; its first one is 0 for positions, 1 for orders. */
function bodyPage<Row>(call: Call, rows: Row[], firstPage: number): Row[] {
  const size = Math.min(Number(call.body.page_size ?? call.body.limit) || 50, 200)
  const page = Math.max(0, (Number(call.body.page_no) || firstPage) - firstPage)
  return rows.slice(page * size, (page + 1) * size)
}

function positionHistory(call: Call) {
  liveAccount(call)
  const until = Number(call.body.end_created_time) || Infinity
  const closed = allTrades(call)
    .filter((trade) => !trade.open && trade.entryTime * 1000 <= until)
    .sort((a, b) => b.exitTime - a.exitTime)
  return {
    positions: bodyPage(call, closed, 0).map((trade) => positionRow(call, trade)),
    contract_names: contractNames,
  }
}

function orderHistory(call: Call) {
  liveAccount(call)
  const rows = orderRows(call, allTrades(call))
  return { data_list: bodyPage(call, rows, 1), total: rows.length, contract_names: contractNames }
}

function fills(call: Call) {
  liveAccount(call)
  const contracts = Array.isArray(call.body.contract_ids) ? call.body.contract_ids.map(String) : []
  const rows = orderRows(call, allTrades(call))
    .filter(
      (order) =>
        !contracts.length || contracts.includes(order.contractId) || contracts.includes(order.symbol),
    )
    .map((order) => ({
      id: `${order.id}7`,
      orderId: order.id,
      symbol: order.symbol,
      matchTime: order.createdTime,
      fillSize: order.size,
      fillValue: decimal(Number(order.size) * Number(order.latestFillPrice), 2),
      realizePnl: order.cumRealizePnl,
      fillFee: order.cumFillFee,
      direction: order.legacyOrderDirection,
    }))
  return { data_list: bodyPage(call, rows, 1), total: rows.length }
}

export const positionCalls = [
  get('/api/v1/exchange/weex/snapshot', 'required', snapshot),
  post('/api/v1/exchange/weex/positions', 'required', positionHistory),
  post('/api/v1/exchange/weex/orders/history', 'required', orderHistory),
  post('/api/v1/exchange/weex/orders/fills', 'required', fills),
]
