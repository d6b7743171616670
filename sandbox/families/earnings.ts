/*
 * Reports what a user's strategies have earned: as key figures, as a series of daily results and
 * as a table by strategy. Nothing is stored, and each request adds up the trades again. The key
 * figures take profits from earnedBy, while the other two reports sum closed trades by their exit
 * time. Day ranges include their start and exclude their end, so a trade that closes at midnight
 * belongs to the new day alone.
 */
import type { Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { pageOf } from '../paging.ts'
import { get } from '../router.ts'
import { capitalOf, closedOnly, ownStrategies, tradesOf } from '../strategies/own.ts'
import { isoTime } from '../strategies/rows.ts'
import {
  allTrades,
  dayName,
  dayStart,
  earnedBy,
  everyStrategy,
  lastDays,
  wallTime,
} from '../strategies/wallet.ts'
import { figuresOf, pnlOf, round } from '../trading/figures.ts'

/** The service remembers no more than this. */
const MOST_DAYS = 92

function overview(call: Call) {
  const now = nowSeconds()
  const today = dayStart(now)
  // Called without a time, it covers everything the strategies have earned.
  const earned = (since?: number) =>
    round(everyStrategy(call).reduce((sum, strategy) => sum + earnedBy(strategy, since), 0))
  /** Counted like the history of positions, because this figure links there. */
  const yesterday = closedOnly(allTrades(call)).filter(
    (trade) => trade.exitTime >= today - DAY && trade.exitTime < today,
  )
  return {
    running_strategy_count: ownStrategies(call.world, call.user.id).filter((it) => it.status === 'active')
      .length,
    yesterday_trade_order_count: yesterday.length,
    today_pnl: earned(today),
    total_pnl: earned(),
    other_pnl: 0,
    current_position_count: allTrades(call).filter((trade) => trade.open).length,
  }
}

function pnlAnalysis(call: Call) {
  const today = dayStart(nowSeconds())
  const closed = closedOnly(allTrades(call))
  const earned = (from: number, to: number) =>
    round(pnlOf(closed.filter((trade) => trade.exitTime >= from && trade.exitTime < to)))
  // Today is one of the days counted: for 7, the range starts six days before today and ends with
  // today.
  const since = (count: number) => earned(today - (count - 1) * DAY, today + DAY)
  // Missing, unreadable or 0 becomes 30, and a larger number is cut to the limit: 365 gives 92.
  const days = Math.min(Number(call.query.get('days')) || 30, MOST_DAYS)
  return {
    summary: {
      pnl_today: since(1),
      pnl_in_last_7_days: since(7),
      pnl_in_last_30_days: since(30),
      last_update_time: wallTime(nowSeconds()),
    },
    daily_pnls: lastDays(days).map((day) => ({ date: dayName(day), value: earned(day, day + DAY) })),
  }
}

/** What each strategy earned in a range of days. */
function positionProfits(call: Call) {
  const today = dayStart(nowSeconds())
  // Reads a date as midnight at UTC+8 and turns milliseconds into seconds. A missing parameter
  // puts "null" into the text, which doesn't parse, so the fallback is used just as for a
  // malformed date.
  const dateOf = (name: string, otherwise: number) => {
    const day = Date.parse(`${call.query.get(name)}T00:00:00+08:00`)
    return Number.isNaN(day) ? otherwise : day / 1000
  }
  const days = Number(call.query.get('days')) || 7
  const from = dateOf('start_date', today - (days - 1) * DAY)
  // The end date is itself included, hence the extra day. By default the range is today and the
  // six days before.
  const to = dateOf('end_date', today) + DAY
  const rows = everyStrategy(call).flatMap((strategy) => {
    const closed = closedOnly(tradesOf(strategy)).filter(
      (trade) => trade.exitTime >= from && trade.exitTime < to,
    )
    // Leaves out strategies without a closed trade in the range. The last trade is read below,
    // which needs at least one.
    if (!closed.length) return []
    const { win_trades, lose_trades, win_rate, total_pnl } = figuresOf(closed, capitalOf(strategy), to)
    return {
      strategy_id: Number(strategy.id),
      strategy_name: call.say(strategy.name),
      symbol: strategy.settings.symbol,
      total_pnl,
      position_count: closed.length,
      win_count: win_trades,
      lose_count: lose_trades,
      flat_count: 0,
      win_rate,
      last_closed_at: isoTime(closed[closed.length - 1].exitTime),
    }
  })
  // Sorted before paging, so the best earners are on the first page. The total covers all rows,
  // not just those of the page.
  rows.sort((a, b) => b.total_pnl - a.total_pnl)
  return { ...pageOf(call, rows), total_pnl: round(rows.reduce((sum, row) => sum + row.total_pnl, 0)) }
}

export const earningCalls = [
  get('/api/v1/strategies/my/overview', 'required', overview),
  get('/api/v1/strategies/my/pnl-analysis', 'required', pnlAnalysis),
  get('/api/v1/strategies/my/position-profits', 'required', positionProfits),
]
