/*
 * Answers the calls about a single instance: its fills, lots, statistics, runtime state, limits
 * and martingale cycle. The instance is resolved from the call, its trades are read latest first,
 * and the replies are computed from them on each call. Stats, daily and metrics share statsOf and
 * differ in how they choose the closed trades: by calendar days or by windows that end now. The
 * remaining calls describe the instance's settings and state and do not change them.
 */
import { accountsOf } from '../bitget/accounts.ts'
import {
  defaultSettings,
  flattenState,
  isMartingale,
  oneInstance,
  paramsOf,
  tradesOfInstance,
  type InstanceTrade,
} from '../bitget/instances.ts'
import { closeReasonOf, highestLeverage } from '../bitget/rows.ts'
import { WithMore, type Call } from '../call.ts'
import { coins, nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { dayName, dayStart } from '../strategies/wallet.ts'
import { decimal, figuresOf, pnlOf, profitFactorState, round } from '../trading/figures.ts'
import { dealsOf, isByExit, nextBatch } from '../trading/runs.ts'

const tradesOf = (call: Call) => tradesOfInstance(oneInstance(call)).sort((a, b) => b.entryTime - a.entryTime)

/**
 * Takes milliseconds, as the rows have them, and includes both bounds. A bound that is missing,
 * zero or not a number leaves its side open.
 */
const inRange = (call: Call, time: number) =>
  time >= (Number(call.query.get('start_time_ms')) || 0) &&
  time <= (Number(call.query.get('end_time_ms')) || Infinity)

function fills(call: Call) {
  // Trades come latest first, and the deals within each are reversed to match. The order between
  // trades goes by entry, not by the time of the single fill.
  const rows = tradesOf(call).flatMap((trade) =>
    dealsOf(trade)
      .reverse()
      .map(({ key, isClose, time, price, size, fee, gross }) => ({
        exec_id: `${trade.instance.id}-${trade.no}-${key}`,
        symbol: trade.coin.pair,
        is_close: isClose,
        side: (trade.side === 'long') === isClose ? 'sell' : 'buy',
        pos_side: trade.side.toUpperCase(),
        qty: decimal(size),
        price: String(price),
        realized_pnl: decimal(gross),
        fee: decimal(-fee),
        filled_at_ms: time * 1000,
      })),
  )
  // Opening fills are hidden only for the exact text true; other values show both kinds.
  const onlyClose = call.query.get('only_close') === 'true'
  return pageOf(
    call,
    rows.filter((row) => (row.is_close || !onlyClose) && inRange(call, row.filled_at_ms)),
  )
}

/** Whether the service can still ask the exchange about it. */
const isFollowed = (call: Call, { credentialId }: InstanceTrade) =>
  accountsOf(call).some(({ id, isWithdrawn }) => id === credentialId && !isWithdrawn)

/**
 * Describes one trade as a lot, with a common part and then fields for open or closed. An open
 * trade needs exitTime and exitPrice too: they count as its latest state, giving the time held so
 * far and the mark price. Fees are negative in these rows.
 */
function lotRow(call: Call, trade: InstanceTrade) {
  const common = {
    lot_id: `${trade.instance.id}-${trade.no}`,
    symbol: trade.coin.pair,
    state: trade.open ? 'open' : 'closed',
    pos_side: trade.side.toUpperCase(),
    leverage: trade.leverage,
    strategy_name: call.say(trade.instance.strategy.name),
    open_price: String(trade.entryPrice),
    qty: decimal(trade.size),
    margin_usdt: decimal(trade.margin, 2),
    hold_minutes: Math.round((trade.exitTime - trade.entryTime) / 60),
    opened_at_ms: trade.entryTime * 1000,
    open_fees: decimal(-trade.fee / 2),
    take_profit_price: trade.target && String(trade.target),
    stop_loss_price: trade.stop && String(trade.stop),
  }
  // The net gain relative to the margin, so leverage is included. With size 2, entry 100, margin
  // 20, gross gain 10 and fee 1 this is 9 / 20 = 45 percent, while return_pct below compares the
  // gross gain with the full value: 10 / 200 = 5 percent.
  const onMargin = round((trade.pnl / trade.margin) * 100)
  if (trade.open) {
    return {
      ...common,
      ...(scenarioOf(call.world).holders === 'named' && {
        current_position_state: isFollowed(call, trade) ? 'confirmed' : 'stale',
      }),
      current_leverage: trade.leverage,
      remaining_quantity: decimal(trade.size),
      mark_price: String(trade.exitPrice),
      unrealized_pnl_usdt: decimal(trade.pnl),
      current_return_pct_on_margin: onMargin,
      current_margin_usdt: decimal(trade.margin, 2),
      margin_mode: 'isolated',
      position_updated_at_ms: Date.now(),
    }
  }
  // Reached by closed trades only, since open ones returned above; the exit values are final here.
  return {
    ...common,
    close_price: String(trade.exitPrice),
    // The same as in its fills: before fees.
    realized_pnl: decimal(trade.gross),
    net_pnl: decimal(trade.pnl),
    gross_pnl: decimal(trade.gross),
    fees: decimal(-trade.fee),
    close_fees: decimal(-trade.fee / 2),
    funding: '0',
    return_pct: round((trade.gross / (trade.size * trade.entryPrice)) * 100),
    return_pct_on_margin: onMargin,
    close_reason: closeReasonOf(trade),
    close_reason_source: isByExit(trade) ? 'protection_order' : 'engine_order',
    closed_at_ms: trade.exitTime * 1000,
  }
}

function lots(call: Call) {
  const state = call.query.get('state')
  // The state is compared with the finished row, so a word other than open or closed finds
  // nothing. The period applies to the opening time, even for closed lots.
  const rows = tradesOf(call)
    .map((trade) => lotRow(call, trade))
    .filter((row) => (!state || row.state === state) && inRange(call, row.opened_at_ms))
  return pageOf(call, rows)
}

/**
 * Sums up any set of trades and also accepts an empty one. Figures that would need a division by
 * zero are then null: the win rate and the average time without trades, the profit factor without
 * losses.
 */
const statsOf = (trades: InstanceTrade[]) => {
  const { total_trades, win_trades, lose_trades, win_rate, profit_factor } = figuresOf(
    trades,
    1000,
    nowSeconds(),
  )
  const sum = (pick: (trade: InstanceTrade) => number) =>
    trades.reduce((total, trade) => total + pick(trade), 0)
  // The volume counts both sides of a trade: size 2, entered at 100 and left at 110, gives 2 *
  // (100 + 110) = 420. Callers should pass closed trades, because the exit price goes into it.
  return {
    trades: total_trades,
    wins: win_trades,
    losses: lose_trades,
    breakeven: 0,
    win_rate: total_trades ? String(win_rate) : null,
    profit_factor: lose_trades ? String(profit_factor) : null,
    profit_factor_state: profitFactorState(win_trades, lose_trades),
    net_pnl: decimal(pnlOf(trades)),
    gross_pnl: decimal(sum((trade) => trade.gross)),
    fees: decimal(-sum((trade) => trade.fee)),
    funding: '0',
    volume_usdt: decimal(
      sum((trade) => trade.size * (trade.entryPrice + trade.exitPrice)),
      2,
    ),
    sum_position_margin_usdt: decimal(
      sum((trade) => trade.margin),
      2,
    ),
    avg_hold_seconds: total_trades
      ? Math.round(sum((it) => it.exitTime - it.entryTime) / total_trades)
      : null,
    hold_sample_count: total_trades,
  }
}

/** The days that the call asks for, and the trades that ended in them. */
function periodOf(call: Call) {
  const today = dayStart(nowSeconds())
  // Zero, a missing value or one that is not a number gives 30 days, and more than 366 are cut to
  // that.
  const days = Math.min(Number(call.query.get('days')) || 30, 366)
  // Today is one of the days, hence the minus one: 7 days start six days before today's start, and
  // 1 day is today alone.
  const from = today - (days - 1) * DAY
  const closed = tradesOf(call).filter((trade) => !trade.open && trade.exitTime >= from)
  const dates = { start_date: dayName(from), end_date: dayName(today), day_timezone: 'Asia/Shanghai' }
  return { closed, dates }
}

function stats(call: Call) {
  const { closed, dates } = periodOf(call)
  return { ...statsOf(closed), ...dates, partial: false, missing: [] }
}

function daily(call: Call) {
  const { closed, dates } = periodOf(call)
  // Days come from the trades themselves, so a day on which none closed has no row. They keep the
  // order in which the trades, sorted by entry, first mention them.
  const days = [...new Set(closed.map((trade) => dayName(trade.exitTime)))]
  return {
    ...dates,
    daily: days.map((day) => {
      // Never empty, because the day was taken from one of these trades, so reading the first one
      // is possible. The side of the row is that of the trade entered last, even if the day had
      // both sides.
      const own = closed.filter((trade) => dayName(trade.exitTime) === day)
      return { day, pos_side: own[0].side.toUpperCase(), ...statsOf(own), partial: false, missing: [] }
    }),
  }
}

function metrics(call: Call) {
  const closed = tradesOf(call).filter((trade) => !trade.open)
  // These windows reach back from this moment and not from the start of a day. They overlap: a
  // trade closed an hour ago counts in all four.
  const windows = { '24h': 1, '3d': 3, '7d': 7, '30d': 30 }
  const rows = Object.entries(windows).map(([key, days]) => {
    const own = closed.filter((trade) => trade.exitTime > nowSeconds() - days * DAY)
    const { sum_position_margin_usdt: margin, net_pnl, ...rest } = statsOf(own)
    // Works on the texts from statsOf, so it uses the rounded amounts. A net gain of 9 on a margin
    // of 20 gives 45, and a margin of zero gives 0 instead of a division by it.
    const share = Number(margin) ? round((Number(net_pnl) / Number(margin)) * 100) : 0
    return [key, { ...rest, net_pnl, sum_position_margin_usdt: margin, net_return_pct: String(share) }]
  })
  return { windows: Object.fromEntries(rows), partial: false, missing: [] }
}

/**
 * Reports the runner as healthy only while the instance is enabled; in all other states it is
 * idle. The server's time stands beside the data and not in it.
 */
function runtime(call: Call) {
  const instance = oneInstance(call)
  return new WithMore(
    {
      instance_id: instance.id,
      status: instance.status,
      runner: { health: instance.status === 'enabled' ? 'healthy' : 'idle', age_seconds: 3 },
      close_positions: flattenState(call, instance),
    },
    { server_time_ms: Date.now() },
  )
}

function runtimeOptions(call: Call) {
  // The instance's own settings are spread last and win over the defaults, which fill in just the
  // keys that the settings lack.
  const { strategy, settings } = oneInstance(call)
  return {
    symbols: coins.map((coin) => coin.pair),
    timeframes: ['5m', '15m', '30m', '1h', '4h'],
    current_symbol: settings.symbol,
    current_timeframe: settings.timeframe,
    default_config: {
      values: { ...defaultSettings(strategy), ...settings },
      leverage_limits: { min_leverage: 1, max_leverage: highestLeverage(settings.symbol) },
    },
  }
}

function limits(call: Call) {
  const { settings } = oneInstance(call)
  // These names are both the keys in the settings and those in the reply. One that the settings
  // lack is undefined and therefore missing from the JSON.
  const keys = [
    'max_notional_per_order',
    'max_total_exposure',
    'max_opening_orders',
    'daily_loss_limit_ratio',
  ]
  return {
    effective: {
      max_leverage: highestLeverage(settings.symbol),
      ...Object.fromEntries(keys.map((key) => [key, settings[key]])),
    },
    usage_error: null,
  }
}

/**
 * Has three answers: another kind of strategy, a martingale without an open trade, and a running
 * cycle. The first two share the reason no_cycle, so a client tells them apart by is_martingale.
 */
function martingale(call: Call) {
  const instance = oneInstance(call)
  if (!isMartingale(instance.strategy)) {
    const runtime = { available: false, reason: 'no_cycle' }
    return { is_martingale: false, params: null, params_source: '', runtime }
  }
  // An open trade is the current cycle. Its batches are those filled so far and its levels the
  // whole plan: 2 batches with 5 levels read as 2 of 5.
  const trade = tradesOfInstance(instance).find((it) => it.open)
  const params = paramsOf(instance.strategy)
  if (!trade)
    return {
      is_martingale: true,
      params,
      params_source: 'strategy',
      runtime: { available: false, reason: 'no_cycle' },
    }
  // If no batch is left to come, the empty result is passed on in both next fields instead of
  // being formatted.
  const next = nextBatch(trade)
  return {
    is_martingale: true,
    params,
    params_source: 'strategy',
    runtime: {
      available: true,
      filled_batches: trade.batches.length,
      total_batches: trade.levels.length,
      direction: trade.side.toUpperCase(),
      status: 'active',
      total_size: decimal(trade.size),
      avg_price: String(trade.entryPrice),
      filled_cost_usdt: decimal(trade.margin, 2),
      take_profit_price: String(trade.target ?? ''),
      stop_loss_price: trade.stop,
      next_add_price: next && String(next.price),
      next_batch_cost_usdt: next && decimal(next.margin, 2),
    },
  }
}

const I = '/api/bg/v1/instances/{id}'

export const bitgetRecordCalls = [
  get(`${I}/fills`, 'required', fills),
  get(`${I}/lots`, 'required', lots),
  get(`${I}/stats`, 'required', stats),
  get(`${I}/stats/daily`, 'required', daily),
  get(`${I}/metrics`, 'required', metrics),
  get(`${I}/runtime`, 'required', runtime),
  get(`${I}/runtime-options`, 'required', runtimeOptions),
  get(`${I}/limits`, 'required', limits),
  get(`${I}/martingale`, 'required', martingale),
  get(`${I}/reconciliation`, 'required', (call) => {
    // The result is not used, but the call resolves the instance as the other routes do before it
    // answers with an empty page.
    oneInstance(call)
    return pageOf(call, [])
  }),
]
