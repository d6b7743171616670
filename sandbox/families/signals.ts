/*
 * Works out from a strategy's trades which signals led to them, and reports what the backtest and
 * the live run did with each. `signalRows` resolves the strategy, adds signals that were skipped
 * during a position and, for a user's own strategy, those missed before a start, then sorts and
 * numbers them for both handlers. The handlers narrow the rows by status and direction and page
 * them. Their summaries count the rows before that narrowing, so the totals don't change with the
 * filter.
 */
import type { Call, Text } from '../call.ts'
import { barLength } from '../market/coins.ts'
import { DAY, HOUR } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { randomFrom } from '../random.ts'
import { get } from '../router.ts'
import { namedLibraryStrategy } from '../strategies/listed.ts'
import { visibleStrategy } from '../strategies/marketplace.ts'
import { tradesOf, type OwnStrategy } from '../strategies/own.ts'
import { shanghaiTime } from '../strategies/rows.ts'
import { signalledTrades } from '../strategies/tested.ts'
import type { RunTrade } from '../trading/runs.ts'
import { tradesBetween, type Trade } from '../trading/trades.ts'

const HELD: Text = ['已有持仓，跳过本次信号', 'Skipped: a position was open']
const OPENED: Text = ['按信号开仓', 'Opened on the signal']
const MATCH: Text = ['实盘与回测一致', 'Live and backtest agree']
const MISSED: Text = ['实盘未执行', 'Not executed live']
const OFF: Text = ['策略当时未运行', 'The strategy was not running']

interface Signal {
  trade: Trade
  /**
   * Counts from 1 in the order of the trades and is 0 for missed signals. It reaches the caller
   * only as the blocking trade of a skipped signal.
   */
  tradeNo: number
  /** When its candle began. The order follows once that candle has closed. */
  time: number
  /** It came while the trade was open. */
  held: boolean
  /** The user's own strategy wasn't running. */
  missed?: boolean
}

/** The user's own strategy may have been paused while it held something. */
type SeenTrade = Trade & Pick<RunTrade, 'leftAt'>

/** A trade opens on the candle before it. */
const signalOf = (trade: Trade, tradeNo: number, candle: number): Signal => ({
  trade,
  tradeNo,
  time: Math.floor(trade.entryTime / candle - 1) * candle,
  held: false,
})

/**
 * A strategy gives one signal per trade, and some more that it skips because it already holds a position: a trend is
 * reported three times.
 */
function signalsOf(trades: SeenTrade[], candle: number, isTrend: boolean): Signal[] {
  return trades.flatMap((trade, i) => {
    // The first signal belongs to the candle before the entry. With candles of 3600 seconds and an
    // entry at 7300, the entry falls in the candle from 7200, so the signal is dated 3600.
    const first = signalOf(trade, i + 1, candle)
    // A trend asks for three signals besides the first. Otherwise the draw gives 0, 1 or 2, and
    // passing the trade's number ties the count to the trade.
    const more = isTrend ? 3 : Math.floor(randomFrom(trade.no, 11)() * 3)
    // The extra signals follow at every second candle: after a first one at 3600 they are dated
    // 10800, 18000 and 25200.
    const skipped = Array.from({ length: more }, (_, k) => ({
      ...first,
      time: first.time + (k + 1) * 2 * candle,
      held: true,
    }))
    // Keeps only signals whose candle closes while the position is held. With an exit at 20000,
    // the one at 10800 closes at 14400 and stays, while the one at 18000 closes at 21600 and goes.
    // A paused strategy left its position at `leftAt`, which therefore counts before the exit
    // time.
    return [first, ...skipped.filter(({ time }) => time + candle < (trade.leftAt ?? trade.exitTime))]
  })
}

/** What a strategy would have traded on the day before each start. */
const missedSignals = ({ runs }: OwnStrategy, candle: number): Signal[] =>
  runs.flatMap(({ from, plan }, i) =>
    tradesBetween(plan, Math.max(from - DAY, runs[i - 1]?.to ?? 0), from).map((trade) => ({
      ...signalOf(trade, 0, candle),
      missed: true,
    })),
  )

function signalRows(call: Call) {
  // Exactly one of `library` and `own` is set from here on, and the library is asked first.
  const library = namedLibraryStrategy(call)
  const own = library ? null : visibleStrategy(call)
  const timeframe = own?.settings.timeframe ?? library?.method.timeframe ?? '1h'
  const candle = barLength(timeframe) ?? HOUR
  const trades: SeenTrade[] = own ? tradesOf(own) : signalledTrades(library!)
  // For each run these are the trades of its plan on the day before the start, but none from
  // before the previous run ended. A restart after one hour thus looks back one hour only.
  const missed = own ? missedSignals(own, candle) : []
  // An own strategy is not treated as a trend here, since only a library strategy has its method
  // looked at.
  return [...missed, ...signalsOf(trades, candle, library?.method.type === 'trend')]
    .sort((a, b) => b.time - a.time)
    .map(({ trade, tradeNo, time, held, missed = false }, i, all) => {
      // Rows are sorted with the latest first, so of five signals the latest gets number 5 and the
      // oldest 1. A missed signal isn't held and so appears as executed in the backtest. The order
      // is expected when the signal's candle closes, one candle length after it began.
      const row = {
        item_id: `SIGNAL:${trade.no}-${time}`,
        signal_id: `${trade.no}${time % 100_000}`,
        signal_no: all.length - i,
        direction: trade.side.toUpperCase(),
        timeframe,
        signal_bar_at: shanghaiTime(time),
        expected_execution_time: shanghaiTime(time + candle),
        grouped_count: 1,
        grouped_signals: [],
        backtest: {
          status: held ? 'HOLDING_POSITION' : 'EXECUTED',
          label: call.say(held ? ['持仓中跳过', 'Skipped'] : ['已执行', 'Executed']),
          brief_reason: call.say(held ? HELD : OPENED),
          full_reason: call.say(held ? HELD : OPENED),
          blocking_trade: held ? { trade_no: tradeNo } : null,
        },
      }
      // The trade and the flags stay beside the row, so that `comparisons` can use them without
      // their becoming part of the answer.
      return { row, trade, held, missed }
    })
}

/** Rows of the side that the caller asks for. */
function ofSide<Row extends { direction: string }>(call: Call, rows: Row[]): Row[] {
  const side = call.query.get('direction')?.toUpperCase()
  // No direction or ALL keeps every row, and lower case is accepted.
  return rows.filter(({ direction }) => !side || side === 'ALL' || direction === side)
}

/** What the live run did with each signal, next to what the backtest did. */
function comparisons(call: Call) {
  // `missed` is tested before `held` throughout. A signal that both sides skipped because of an
  // open position counts as matched; only a missed one is a difference.
  const rows = signalRows(call).map(({ row, missed, held, trade }) => ({
    ...row,
    my_execution: {
      status: missed ? 'STRATEGY_INACTIVE' : held ? 'HOLDING_POSITION' : 'OPENED',
      label: call.say(
        missed ? ['未开仓', 'Not opened'] : held ? ['持仓中', 'Holding'] : ['已开仓', 'Opened'],
      ),
      // Why both have skipped a signal stands only with the backtest.
      brief_reason: held ? '' : call.say(missed ? OFF : OPENED),
      full_reason: call.say(missed ? OFF : held ? HELD : OPENED),
      actual_order_at: missed || held ? null : shanghaiTime(trade.entryTime),
    },
    comparison: {
      status: missed ? 'NO_LIVE_EXECUTION' : 'MATCHED',
      is_exception: missed,
      label: call.say(missed ? ['有差异', 'Different'] : ['一致', 'Match']),
      brief_reason: held ? '' : call.say(missed ? MISSED : MATCH),
      full_reason: call.say(missed ? MISSED : MATCH),
    },
  }))
  const status = call.query.get('status')
  // Only 'skipped' and 'abnormal' narrow the list; any other status shows everything.
  const shown = rows.filter(
    (row) =>
      (status !== 'skipped' || row.backtest.status === 'HOLDING_POSITION') &&
      (status !== 'abnormal' || row.comparison.is_exception),
  )
  // With 10 signals, of which 2 were missed and 3 held, the summary says 5 opened, 8 matched and 2
  // different.
  const differences = rows.filter((row) => row.comparison.is_exception).length
  return {
    ...pageOf(call, ofSide(call, shown)),
    summary: {
      total_signals: rows.length,
      live_opened: rows.filter((row) => row.my_execution.status === 'OPENED').length,
      matched: rows.length - differences,
      differences,
    },
  }
}

function backtestSignals(call: Call) {
  const rows = signalRows(call).map(({ row }) => row)
  const status = call.query.get('status')?.toUpperCase()
  const shown = rows.filter((row) => !status || status === 'ALL' || row.backtest.status === status)
  // The backtest knows just two outcomes here, so whatever wasn't executed was skipped for an open
  // position.
  const executed = rows.filter((row) => row.backtest.status === 'EXECUTED').length
  return {
    ...pageOf(call, ofSide(call, shown)),
    summary: {
      total_signals: rows.length,
      backtest_executed: executed,
      holding_skipped: rows.length - executed,
      other_skipped: 0,
    },
  }
}

export const signalCalls = [
  get('/api/v1/strategies/{id}/signal-comparisons', 'required', comparisons),
  get('/api/v1/strategies/{id}/backtest-signals', 'required', backtestSignals),
]
