/*
 * Answers the portfolio calls for one exchange account: its funds, open positions, waiting orders,
 * protection orders, and the history of positions and deals. Nothing is stored here; each reply is
 * derived from the trades of the user's instances, narrowed to the account in tradesOfAccount.
 * Open trades become positions and protection orders, closed ones become position history, and
 * both give deals. The rows then pass through mirrored, which adds the origin of the snapshot, and
 * the history calls filter by time and page before that.
 */
import { oneAccount } from '../bitget/accounts.ts'
import { allTrades, fundsOf, type InstanceTrade } from '../bitget/instances.ts'
import { WithMore, type Call } from '../call.ts'
import { scenarioOf } from '../scenarios.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { dayStart } from '../strategies/wallet.ts'
import { decimal, pnlOf } from '../trading/figures.ts'
import { markOf } from '../trading/marks.ts'
import { dealsOf, nextBatch } from '../trading/runs.ts'

/** The trades of an account, the latest first. */
function tradesOfAccount(call: Call): InstanceTrade[] {
  const { id } = oneAccount(call)
  // Filtering makes a new array, so sorting it in place does not disturb the list that allTrades
  // gave.
  return allTrades(call)
    .filter(({ credentialId }) => credentialId === id)
    .sort((a, b) => b.entryTime - a.entryTime)
}

/**
 * The keys have to match the values of the scenario's mirror setting. The live entry has no age,
 * since it is read from the venue and not from the copy.
 */
const SNAPSHOTS = {
  fresh: { source: 'mirror', snapshot_age_seconds: 2, stale: false },
  stale: { source: 'mirror', snapshot_age_seconds: 95, stale: true },
  live: { source: 'venue', fallback_reason: 'mirror_unavailable' },
}

/** Adds where the records come from: the relay keeps a copy of the account. */
const mirrored = (call: Call, data: unknown) =>
  new WithMore(data, { meta: { snapshot: SNAPSHOTS[scenarioOf(call.world).mirror] } })

function overview(call: Call) {
  const account = oneAccount(call)
  const trades = tradesOfAccount(call)
  // Splits the gain in two: open trades make up the unrealized figure, closed ones the total. A
  // trade moves from one to the other when it closes and is not counted twice.
  const open = trades.filter((trade) => trade.open)
  const { total, margin, available } = fundsOf(call, account)
  // Yesterday runs from one day before this moment up to, but not including, it. A trade that
  // closed exactly at the start of today therefore belongs to today.
  const today = dayStart(nowSeconds())
  return mirrored(call, {
    credential_id: account.id,
    total_assets_usdt: decimal(total, 2),
    available_usdt: decimal(available, 2),
    margin_used_usdt: decimal(margin, 2),
    unrealized_pnl_usdt: decimal(pnlOf(open), 2),
    position_count: open.length,
    // Counted like the history of positions, because this figure leads there.
    yesterday_trade_order_count: trades.filter(
      ({ open, exitTime }) => !open && exitTime >= today - DAY && exitTime < today,
    ).length,
    total_pnl: decimal(pnlOf(trades.filter((trade) => !trade.open)), 2),
  })
}

/**
 * A deleted instance no longer gives its name, so its trades stay in the lists with an empty name
 * and an empty array.
 */
const nameOf = (call: Call, { instance }: InstanceTrade) => {
  const names = instance.isDeleted ? [] : [call.say(instance.strategy.name)]
  return { strategy_name: names[0] ?? '', strategy_names: names }
}

const contributorOf = (trade: InstanceTrade) => ({
  instance_id: trade.instance.id,
  remaining_quantity: decimal(trade.size),
  avg_entry_price: String(trade.entryPrice),
  strategy_pnl: decimal(trade.pnl),
})

/**
 * The id joins instance and trade number, as in closedRow, so a position keeps its id when it
 * moves into the history.
 */
function positionRow(call: Call, trade: InstanceTrade) {
  // Price and gain are taken from the same mark, so the two fit each other. A mark without a price
  // is passed on as it is and not turned into text.
  const mark = markOf(call, trade)
  return {
    position_id: `${trade.instance.id}-${trade.no}`,
    symbol: trade.coin.pair,
    pos_side: trade.side.toUpperCase(),
    leverage: trade.leverage,
    quantity: decimal(trade.size),
    avg_price: String(trade.entryPrice),
    mark_price: mark.price && String(mark.price),
    margin_usdt: decimal(trade.margin, 2),
    unrealized_pnl_usdt: decimal(mark.pnl),
    margin_mode: 'isolated',
    ...(scenarioOf(call.world).holders === 'named' && {
      contributors: trade.instance.isDeleted ? [] : [contributorOf(trade)],
    }),
    ...nameOf(call, trade),
  }
}

/**
 * Needs a closed trade, because exit price and exit time are read as final. The fee is split
 * evenly between opening and closing: a fee of 1.2 shows as 0.6 and 0.6. Trade times are in
 * seconds and are multiplied by 1000 for the reply.
 */
const closedRow = (call: Call, trade: InstanceTrade) => ({
  position_id: `${trade.instance.id}-${trade.no}`,
  symbol: trade.coin.pair,
  pos_side: trade.side.toUpperCase(),
  leverage: trade.leverage,
  quantity: decimal(trade.size),
  open_price: String(trade.entryPrice),
  close_price: String(trade.exitPrice),
  close_value: decimal(trade.size * trade.exitPrice, 2),
  realized_pnl: decimal(trade.pnl),
  gross_pnl: decimal(trade.gross),
  // Costs: the net gain is the gross gain less these.
  open_fees: decimal(trade.fee / 2),
  close_fees: decimal(trade.fee / 2),
  funding: '0',
  margin_mode: 'isolated',
  opened_at_ms: trade.entryTime * 1000,
  updated_at_ms: trade.exitTime * 1000,
  ...nameOf(call, trade),
})

/**
 * One row for each deal of a trade, shown as an order that was filled completely. A long is bought
 * to open and sold to close, a short the other way round, which the comparison of the two booleans
 * expresses: for a short that closes, false === true gives buy. Fees are negative here, while the
 * position history lists them as positive costs.
 */
const orderRows = (call: Call, trade: InstanceTrade) =>
  dealsOf(trade).map(({ key, isClose, time, price, size, fee, gross }) => ({
    order_id: `${trade.instance.id}-${trade.no}-${key}`,
    exec_id: `${trade.instance.id}-${trade.no}-${key}x`,
    symbol: trade.coin.pair,
    side: (trade.side === 'long') === isClose ? 'sell' : 'buy',
    pos_side: trade.side.toUpperCase(),
    status: 'filled',
    order_kind: 'market',
    is_close: isClose,
    price: String(price),
    quantity: decimal(size),
    filled_quantity: decimal(size),
    exec_value: decimal(size * price, 2),
    realized_pnl: decimal(gross),
    fee: decimal(-fee),
    fee_currency: 'USDT',
    created_at_ms: time * 1000,
    ...nameOf(call, trade),
  }))

/** A martingale's next batch waits in the order book. */
function waitingOrders(call: Call, trade: InstanceTrade) {
  // Without a next batch there is no order, and the empty array vanishes in the caller's flatMap.
  const next = nextBatch(trade)
  if (!next) return []
  // The order adds to the position, so its side is the one that opened the trade. Its time is the
  // entry of the whole trade.
  return [
    {
      order_id: `${trade.instance.id}-${trade.no}-next`,
      symbol: trade.coin.pair,
      side: trade.side === 'long' ? 'buy' : 'sell',
      pos_side: trade.side.toUpperCase(),
      status: 'live',
      order_kind: 'limit',
      price: String(next.price),
      quantity: decimal(next.size),
      filled_quantity: '0',
      take_profit: '',
      stop_loss: '',
      created_at_ms: trade.entryTime * 1000,
      ...nameOf(call, trade),
    },
  ]
}

/** A page of what happened in the period that the call asks for. */
function history<Row>(call: Call, rows: Row[], timeOf: (row: Row) => number) {
  // A missing, zero or unreadable bound becomes 0 at the start and Infinity at the end, which
  // leaves that side open. Both bounds are inclusive.
  const from = Number(call.query.get('start_time_ms')) || 0
  const to = Number(call.query.get('end_time_ms')) || Infinity
  // Sorts again by the given time, because the trades arrive by entry. A trade entered early may
  // have closed last and then belongs at the top.
  return pageOf(
    call,
    rows.filter((row) => timeOf(row) >= from && timeOf(row) <= to).sort((a, b) => timeOf(b) - timeOf(a)),
  )
}

/**
 * Lists one order per open trade that holds both exits. A missing target or stop becomes an empty
 * text, and a trade with neither still has its row.
 */
function protection(call: Call) {
  const open = tradesOfAccount(call).filter((trade) => trade.open)
  const items = open.map((trade) => {
    return {
      order_id: `${trade.instance.id}-${trade.no}-p`,
      symbol: trade.coin.pair,
      pos_side: trade.side.toUpperCase(),
      take_profit: String(trade.target ?? ''),
      stop_loss: String(trade.stop ?? ''),
      quantity: decimal(trade.size),
      trigger_by: 'mark_price',
      created_at_ms: trade.entryTime * 1000,
      ...nameOf(call, trade),
    }
  })
  return mirrored(call, { items })
}

const P = '/api/bg/v1/portfolio/{id}'

export const bitgetPortfolioCalls = [
  get(`${P}/overview`, 'required', overview),
  get(`${P}/positions`, 'required', (call) => {
    const open = tradesOfAccount(call).filter((trade) => trade.open)
    return mirrored(call, { items: open.map((trade) => positionRow(call, trade)) })
  }),
  get(`${P}/orders`, 'required', (call) => {
    const open = tradesOfAccount(call).filter((trade) => trade.open)
    return mirrored(call, { items: open.flatMap((trade) => waitingOrders(call, trade)) })
  }),
  get(`${P}/strategy-orders`, 'required', protection),
  get(`${P}/positions/history`, 'required', (call) => {
    const closed = tradesOfAccount(call).filter((trade) => !trade.open)
    const rows = closed.map((trade) => closedRow(call, trade))
    // Position history is filtered and sorted by the closing time, so a trade opened before the
    // period but closed within it is included.
    return mirrored(
      call,
      history(call, rows, (row) => row.updated_at_ms),
    )
  }),
  ...['orders/history', 'fills'].map((path) =>
    get(`${P}/${path}`, 'required', (call) => {
      // Both paths share this handler and give the same rows. Open trades are not filtered out, as
      // their opening deals have already been filled; only_close then leaves just the closing
      // ones.
      const rows = tradesOfAccount(call).flatMap((trade) => orderRows(call, trade))
      const wanted = rows.filter((row) => row.is_close || call.query.get('only_close') !== 'true')
      return mirrored(
        call,
        history(call, wanted, (row) => row.created_at_ms),
      )
    }),
  ),
]
