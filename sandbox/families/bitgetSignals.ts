/*
 * Answers three queries about a listed strategy: its latest signals, its backtest positions and
 * its backtest signals. Every handler resolves the strategy from the call and takes the candle
 * length, in seconds, from its tested plan. The signals query lays the trades of the caller's own
 * instances over the library's, matched by trade number, while the two backtest queries use
 * library trades alone and page their rows. Trade times are in seconds and leave as milliseconds.
 */
import { instancesOf, tradesOfInstance } from '../bitget/instances.ts'
import { listedStrategy } from '../bitget/listing.ts'
import { closeReasonOf } from '../bitget/rows.ts'
import type { Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { limitOf, pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { libraryTrades, testOf } from '../strategies/tested.ts'
import { decimal, latestFirst, round } from '../trading/figures.ts'
import type { Trade } from '../trading/trades.ts'

function signals(call: Call) {
  const strategy = listedStrategy(call)
  const { timeframe: candle } = testOf(strategy).plan
  const own = instancesOf(call).filter((instance) => instance.strategy === strategy)
  const wanted = call.query.get('instance_id')?.trim()
  // Keyed by trade number, so a trade that two instances share appears once, with the later
  // instance's figures. A missing or blank instance_id takes in all of the user's instances. The
  // filter narrows this map only: my_instances still names them all.
  const executed = new Map(
    own
      .filter((it) => !wanted || it.id === wanted)
      .flatMap(tradesOfInstance)
      .map((trade) => [trade.no, trade]),
  )
  const limit = limitOf(call, 50, 200)
  // What the user's instance did tells the signal too.
  const trades = latestFirst([
    ...libraryTrades(strategy).filter(({ no }) => !executed.has(no)),
    ...executed.values(),
  ]).slice(0, limit)
  // The oldest trade that is left after the cut. Without trades it is the current time, which
  // makes the window 0 candles.
  const since = trades.at(-1)?.entryTime ?? nowSeconds()
  return {
    total: trades.length,
    // In candles, which most signals are far apart by.
    window: { limit: Math.ceil((nowSeconds() - since) / candle) },
    my_instances: own.map((instance) => instance.id),
    items: trades.map((trade) => {
      // Present only if one of the chosen instances made the trade. Size and price of the fill
      // then come from there.
      const mine = executed.get(trade.no)
      return {
        bar_ms: Math.floor(trade.entryTime / candle) * candle * 1000,
        action_types: ['open'],
        sides: [trade.side.toUpperCase()],
        executed: Boolean(mine),
        fills: mine ? 1 : 0,
        decision_state: mine ? 'OPENED' : '',
        my_fills: mine
          ? [
              {
                is_close: false,
                side: trade.side === 'long' ? 'buy' : 'sell',
                pos_side: trade.side.toUpperCase(),
                qty: decimal(mine.size),
                price: String(mine.entryPrice),
              },
            ]
          : [],
      }
    }),
  }
}

function backtestPositions(call: Call) {
  const side = call.query.get('side')
  const strategy = listedStrategy(call)
  const { timeframe: candle } = testOf(strategy).plan
  const trades = latestFirst(libraryTrades(strategy)).filter((trade) => !side || trade.side === side)
  // Numbered after the side filter, from the oldest up: three matching trades get 3, 2 and 1. The
  // first batch is the entry itself, so a trade with three batches has two adds.
  const rows = trades.map((trade, i) => ({
    seq: trades.length - i,
    side: trade.side,
    action: 'open',
    exit_reason: closeReasonOf(trade),
    entry_bar_ms: trade.entryTime * 1000,
    exit_bar_ms: trade.exitTime * 1000,
    entry_price: String(trade.entryPrice),
    exit_price: String(trade.exitPrice),
    quantity: decimal(trade.size),
    net_pnl_usdt: decimal(trade.pnl),
    roe: round(trade.pnl / trade.margin, 4),
    adds: trade.batches.length - 1,
    hold_bars: Math.round((trade.exitTime - trade.entryTime) / candle),
    ambiguous: false,
  }))
  return pageOf(call, rows)
}

function backtestSignals(call: Call) {
  const outcome = call.query.get('outcome')
  const strategy = listedStrategy(call)
  const { timeframe: candle } = testOf(strategy).plan
  const signal = (trade: Trade, opened: boolean) => {
    const time = opened ? trade.entryTime : trade.exitTime
    // Each trade gives two numbers, the even one for its opening: trade 7 opens as 14 and closes
    // as 15.
    return {
      seq: trade.no * 2 + Number(!opened),
      bar_ms: time * 1000,
      bar_index: Math.floor(time / candle),
      direction: trade.side,
      position_side: opened ? '' : trade.side,
      outcome: opened ? 'opened' : 'closed',
      close_price: String(opened ? trade.entryPrice : trade.exitPrice),
    }
  }
  // The close goes first, because within a trade it is the later event and the list runs from the
  // latest back.
  const rows = latestFirst(libraryTrades(strategy)).flatMap((trade) => [
    signal(trade, false),
    signal(trade, true),
  ])
  // Filtered before paging, so that pages are cut from matching rows only.
  return pageOf(
    call,
    rows.filter((row) => !outcome || row.outcome === outcome),
  )
}

const S = '/api/bg/v1/strategies/{id}'

export const bitgetSignalCalls = [
  get(`${S}/signals`, 'required', signals),
  get(`${S}/backtest/positions`, 'required', backtestPositions),
  get(`${S}/backtest/signals`, 'required', backtestSignals),
]
