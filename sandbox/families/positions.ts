/*
 * Reports the user's positions in the shape of the exchange: a snapshot of open ones with their
 * waiting orders, and a paged history of closed ones. Both requests call liveAccount first, then
 * filter allTrades and turn each trade into a row with positionRow. That function builds the
 * shared fields once and adds either closing values or live ones.
 */
import type { Call } from '../call.ts'
import { roundPrice } from '../market/coins.ts'
import { bodyPage } from '../paging.ts'
import { get, post } from '../router.ts'
import type { OwnTrade } from '../strategies/own.ts'
import { allTrades, liveAccount } from '../strategies/wallet.ts'
import { contractIdOf, contractNames } from '../trading/contracts.ts'
import { decimal } from '../trading/figures.ts'
import { markOf } from '../trading/marks.ts'
import { strategyOf, waitingOrders } from './weexOrders.ts'

/** A position as the exchange reports it, open or closed. */
function positionRow(call: Call, trade: OwnTrade) {
  const { strategy, side, size, entryPrice, exitPrice, gross, fee, leverage, margin } = trade
  const { pair } = trade.coin
  // One setting carries two facts: its beginning tells cross from isolated margin, its ending
  // tells combined from separate positions.
  const mode = strategy.settings.trade_mode
  const common = {
    id: `${strategy.id}${String(trade.no).slice(-6)}`,
    symbol: pair,
    contractId: contractIdOf(trade.coin),
    ...strategyOf(call, trade),
    side: side.toUpperCase(),
    leverage,
    marginMode: mode.startsWith('cross') ? 'SHARED' : 'ISOLATED',
    separatedMode: mode.endsWith('combined') ? 'COMBINED' : 'SEPARATED',
    openAvgPrice: String(entryPrice),
    openTime: trade.entryTime * 1000,
    cumOpenSize: decimal(size, 6),
    cumOpenValue: decimal(size * entryPrice, 2),
    cumOpenFee: decimal(fee / 2),
  }
  // The fee is split evenly between opening and closing. The realised result is gross, without
  // that fee: 30 on a margin of 200 is a profit rate of 15.
  if (!trade.open) {
    return {
      ...common,
      size: '0',
      closePrice: String(exitPrice),
      cumCloseSize: decimal(size, 6),
      cumCloseValue: decimal(size * exitPrice, 2),
      cumCloseFee: decimal(fee / 2),
      cumFundingFee: '0',
      realizePnl: decimal(gross),
      profitRate: decimal((gross / margin) * 100, 2),
      closeTime: trade.exitTime * 1000,
    }
  }
  const mark = markOf(call, trade)
  // The price move that uses up 90 percent of the margin, signed against the position. At leverage
  // 10 it is 0.09, so an entry at 100 is liquidated near 91 for a long and 109 for a short.
  const cushion = (0.9 / leverage) * (side === 'long' ? -1 : 1)
  // Break-even lies 0.04 percent beyond the entry, above it for a long and below it for a short. A
  // missing mark price is passed on as it is instead of becoming text.
  return {
    ...common,
    size: decimal(size, 6),
    openValue: decimal(size * entryPrice, 2),
    markPrice: mark.price && String(mark.price),
    liquidationPrice: String(roundPrice(entryPrice * (1 + cushion))),
    breakEvenPrice: String(roundPrice(entryPrice * (1 + (side === 'long' ? 0.0004 : -0.0004)))),
    unrealizedPnl: decimal(mark.pnl),
    returnRate: decimal(mark.rate, 2),
    positionMargin: decimal(margin, 2),
    marginRatio: decimal(0.4 / leverage),
    closeAvailableSize: decimal(size, 6),
  }
}

function snapshot(call: Call) {
  liveAccount(call)
  const open = allTrades(call).filter((trade) => trade.open)
  // One trade can have several waiting orders or none, so they are flattened into a single list.
  return {
    positions: open.map((trade) => positionRow(call, trade)),
    orders: open.flatMap((trade) => waitingOrders(call, trade)),
    contract_names: contractNames,
  }
}

function positionHistory(call: Call) {
  liveAccount(call)
  // The limit is in milliseconds, and a missing, zero or non-numeric one means no limit. It
  // applies to the time of entry, although the rows are sorted by exit, latest first.
  const until = Number(call.body.end_created_time) || Infinity
  const closed = allTrades(call)
    .filter((trade) => !trade.open && trade.entryTime * 1000 <= until)
    .sort((a, b) => b.exitTime - a.exitTime)
  return {
    positions: bodyPage(call, closed, 0).map((trade) => positionRow(call, trade)),
    contract_names: contractNames,
  }
}

export const positionCalls = [
  get('/api/v1/exchange/weex/snapshot', 'required', snapshot),
  post('/api/v1/exchange/weex/positions', 'required', positionHistory),
]
