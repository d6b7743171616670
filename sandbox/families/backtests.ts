/*
 * Starts backtests, lists them and shows their results. start only stores the settings, the cash
 * and the time range; nothing runs in the background. row derives the status from the time passed
 * since then, and once the run counts as finished it computes trades and figures afresh at every
 * reading. Reading and deleting go through mine, which leaves only the caller's own backtests.
 */
import { notFound, Refusal, type Call, type Text } from '../call.ts'
import { textOf } from '../fields.ts'
import { barLength, nowSeconds } from '../market/coins.ts'
import { HOUR, MARKET_START } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { del, get, post } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { findLibraryStrategy } from '../strategies/library.ts'
import { namedLibraryStrategy } from '../strategies/listed.ts'
import { findOwn, ownStrategy } from '../strategies/own.ts'
import { isoTime } from '../strategies/rows.ts'
import { librarySettings, planOf, readSettings, type Settings } from '../strategies/settings.ts'
import { figuresOf, round } from '../trading/figures.ts'
import { tradesBetween } from '../trading/trades.ts'
import { worldState } from '../world.ts'

/** In ms. Every run takes this long, whatever it covers. */
const RUN_TAKES = 4000
/**
 * In ms since the start. A run is pending until then, and running from there until RUN_TAKES.
 */
const WAITS = 1000
/** With fewer candles the indicators have no value yet, and the run fails. */
const LEAST_CANDLES = 50

const TOO_SHORT: Text = ['K线数量不足，无法计算指标', 'Too few candles to compute the indicators']

/**
 * The range from and to is in seconds, like the market's times, but startedAt is in ms.
 */
interface Backtest {
  id: string
  userId: string
  strategyId: string
  settings: Settings
  cash: number
  from: number
  to: number
  startedAt: number
}

const backtests = worldState(() => ({ list: [] as Backtest[], lastId: 5000 }))

/** The strategy to test: one of the caller's own or one of the library. */
function subject(call: Call) {
  const { id } = call.params
  // The library is asked first; only an id it doesn't know is looked up among the caller's own
  // strategies.
  const library = namedLibraryStrategy(call)
  if (library) return { id, name: library.name, settings: librarySettings(library), templateId: id }
  const { name, settings, templateId } = ownStrategy(call)
  return { id, name, settings, templateId }
}

/** A time without a zone is in Shanghai's. */
function timeOf(call: Call, name: string): number {
  const text = textOf(call.body, name)
  // A zone is a Z, a plus, or a minus after the T; the dashes of the date itself don't count. A
  // text ending in T08:00 thus gets +08:00 and means 00:00 UTC.
  const time = Date.parse(/[Z+]|T.*-/.test(text) ? text : `${text}+08:00`) / 1000
  if (Number.isNaN(time)) throw new Refusal(['请选择回测时间范围', 'Please choose a time range'])
  return time
}

function rangeOf(call: Call, settings: Settings) {
  const now = nowSeconds()
  if (!textOf(call.body, 'backtest_mode').startsWith('time')) {
    // A missing, zero or unreadable count becomes 500, and the rest is held between 1 and 20,000,
    // so -3 gives one candle. With 100 candles of an hour the range starts 100 hours ago; an
    // unknown timeframe counts as an hour.
    const candles = Math.min(Math.max(Number(call.body.kline_count) || 500, 1), 20_000)
    return { from: now - candles * (barLength(settings.timeframe) ?? HOUR), to: now }
  }
  // Cut to the time the market covers before the two ends are compared. A range that lies wholly
  // in the future therefore ends at now, before its start, and is refused.
  const range = {
    from: Math.max(timeOf(call, 'start_time'), MARKET_START),
    to: Math.min(timeOf(call, 'end_time'), now),
  }
  if (range.from >= range.to)
    throw new Refusal(['开始时间须早于结束时间', 'The start must be before the end'])
  return range
}

function start(call: Call) {
  const { id, settings: before } = subject(call)
  const settings = readSettings(call.body, before)
  // Missing, zero or unreadable cash becomes 500, while 5 or a negative sum is refused.
  const cash = Number(call.body.init_cash) || 500
  if (cash < 10) throw new Refusal(['初始资金至少为 10 USDT', 'Start with at least 10 USDT'])
  const state = backtests(call.world)
  state.lastId += 1
  const made: Backtest = {
    id: String(state.lastId),
    userId: call.user.id,
    strategyId: id,
    settings,
    cash,
    ...rangeOf(call, settings),
    startedAt: Date.now(),
  }
  // Newest first, the order in which the lists show them.
  state.list.unshift(made)
  return row(call, made, false)
}

function row(call: Call, backtest: Backtest, withTrades: boolean) {
  const { id, strategyId, settings, cash, from, to, startedAt } = backtest
  // The name is looked up at every reading, not stored with the run. If the strategy is gone by
  // then, the name is empty and the backtest can still be shown.
  const library = findLibraryStrategy(strategyId)
  const own = findOwn(call.world, strategyId)
  const name = library?.name ?? own?.name
  // In the "running" scenario the age stops 1 ms short of the end, so the run never finishes.
  const longest = scenarioOf(call.world).backtest === 'running' ? RUN_TAKES - 1 : Infinity
  const age = Math.min(Date.now() - startedAt, longest)
  // This engine takes the exchange's fees, and its records leave out the rate.
  const hasFees = settings.engine === 'martingale'
  // Counted back from the range, so runs chosen by time have a count too. 49 candles fail and 50
  // are enough, but the failure shows only when the run's time is over.
  const candles = Math.round((to - from) / (barLength(settings.timeframe) ?? HOUR))
  const hasFailed = age >= RUN_TAKES && candles < LEAST_CANDLES
  const about = {
    id,
    strategy_id: strategyId,
    strategy_name: name ? call.say(name) : '',
    status: age < WAITS ? 'pending' : age < RUN_TAKES ? 'running' : hasFailed ? 'failed' : 'completed',
    error_msg: hasFailed ? call.say(TOO_SHORT) : '',
    created_at: new Date(startedAt).toISOString(),
    backtest_mode: 'kline_count',
    ...settings,
    kline_count: candles,
    start_time: isoTime(from),
    end_time: isoTime(to),
    init_cash: cash,
    ...(!hasFees && { fee_rate: 0 }),
  }
  // Until there is a result, its figures are zeros.
  if (age < RUN_TAKES || hasFailed) return { ...figuresOf([], cash, to), ...about }

  const plan = planOf(strategyId, settings, library?.id ?? own?.templateId ?? null, cash)
  // Trades that would end after the range are dropped, not counted as open. Where fees are left
  // out, pnl is replaced by the gross result, so the figures below agree with the list of trades.
  const trades = tradesBetween(plan, from, to)
    .filter((trade) => trade.exitTime <= to)
    .map((trade) => (hasFees ? trade : { ...trade, pnl: trade.gross }))
  const figures = figuresOf(trades, cash, to)
  // At least one day, so a range of a few hours isn't blown up further. A total return of 2 over
  // 10 days gives 2 * 365 / 10 = 73 a year.
  const days = Math.max(1, (to - from) / 86400)
  return {
    ...figures,
    // The longest losing streak has the same name as the setting that limits it.
    ...about,
    annualized_return: round((figures.total_return * 365) / days),
    sharpe_ratio: round(figures.total_return / (4 + figures.max_drawdown)),
    total_fee: hasFees ? round(trades.reduce((sum, { fee }) => sum + fee, 0)) : 0,
    final_equity: round(cash + figures.total_pnl),
    add_batch_count: 0,
    ...(withTrades && {
      trades: trades.map((trade, i) => ({
        id: String(trade.no),
        trade_no: i + 1,
        direction: trade.side,
        entry_time: isoTime(trade.entryTime),
        exit_time: isoTime(trade.exitTime),
        entry_price: trade.entryPrice,
        exit_price: trade.exitPrice,
        exit_reason: trade.endedBy,
        is_open: false,
        status: 'closed',
        size: round(trade.size, 6),
        leverage: plan.leverage,
        pnl: trade.pnl,
      })),
    }),
  }
}

const mine = (call: Call) => backtests(call.world).list.filter((it) => it.userId === call.user.id)

function list(call: Call, found: Backtest[]) {
  // Cut to the page first, since each finished row has to compute its trades.
  const page = pageOf(call, found)
  return { ...page, items: page.items.map((backtest) => row(call, backtest, false)) }
}

function one(call: Call): Backtest {
  const { id, backtestId } = call.params
  // The backtest must also belong to the strategy in the path. One of another user is answered as
  // if it didn't exist.
  const found = mine(call).find((it) => it.id === backtestId && it.strategyId === id)
  if (!found) throw notFound(['回测不存在', 'There is no such backtest'])
  return found
}

const S = '/api/v1/strategies'

export const backtestCalls = [
  post(`${S}/{id}/backtest`, 'required', start),
  get(`${S}/{id}/backtest`, 'required', (call) =>
    list(
      call,
      mine(call).filter((it) => it.strategyId === call.params.id),
    ),
  ),
  get(`${S}/backtests`, 'required', (call) => list(call, mine(call))),
  get(`${S}/{id}/backtest/{backtestId}`, 'required', (call) => row(call, one(call), true)),
  del(`${S}/{id}/backtest/{backtestId}`, 'required', (call) => {
    const { list: all } = backtests(call.world)
    // one throws before anything is removed, and it returns an object from this same list, so
    // indexOf finds it. With -1, splice would take the last entry instead.
    all.splice(all.indexOf(one(call)), 1)
    return { success: true }
  }),
]
