/*
 * Lets a user have one review of the day written, and read it afterwards. Writing takes a snapshot
 * of the day's trades and balance, puts a few of its figures into a fixed text and stores both by
 * user; reading recomputes nothing and returns what was stored. Both requests use the same two
 * conditions: no review exists for today, and the opening hour has passed or the scenario opens it
 * early. A review counts only while its day is the current one, so it lapses at the change of day
 * and the next one replaces it.
 */
import { Refusal, type Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { HOUR } from '../market/series.ts'
import { get, post } from '../router.ts'
import { scenarioOf } from '../scenarios.ts'
import { allTrades, balanceOf, dayName, dayStart, liveAccount, wallTime } from '../strategies/wallet.ts'
import { pnlOf, round } from '../trading/figures.ts'
import { worldState } from '../world.ts'

interface Review {
  day: string
  generatedAt: string
  content: string
  snapshot: ReturnType<typeof daySnapshot>
}

const reviews = worldState(() => new Map<string, Review>())

/** A summary of the day, for the review that the AI writes once a day. */
function daySnapshot(call: Call) {
  const account = liveAccount(call)
  const start = dayStart(nowSeconds())
  const trades = allTrades(call)
  // By exit time, whenever the trade began. A trade opened and closed today is in both lists; one
  // opened yesterday and closed today is only in this one.
  const closed = trades.filter((trade) => !trade.open && trade.exitTime >= start)
  const opened = trades.filter((trade) => trade.entryTime >= start)
  const { total } = balanceOf(call, account)
  const strategies = [...new Set(closed.map((trade) => trade.strategy))]
  // The opening balance is worked back from the present one: 1050 now, after gains of 50 on
  // today's closed trades, gives 1000. A trade that ended at exactly zero counts as losing, so
  // that winning and losing add up to all closed ones.
  return {
    account_balance_start_estimate: round(total - pnlOf(closed)),
    account_balance_now: total,
    running_strategy_count: new Set(trades.map((it) => it.strategy).filter((it) => it.status === 'active'))
      .size,
    today_traded_strategy_count: strategies.length,
    open_order_count_today: opened.length,
    close_order_count_today: closed.length,
    winning_close_count_today: closed.filter((trade) => trade.pnl > 0).length,
    losing_close_count_today: closed.filter((trade) => trade.pnl <= 0).length,
    top_strategies: strategies.map((strategy) => {
      // Compares the strategy objects themselves, just as the set above removes duplicates by
      // identity.
      const own = closed.filter((trade) => trade.strategy === strategy)
      return {
        strategy_id: strategy.id,
        strategy_name: call.say(strategy.name),
        symbol: strategy.settings.symbol,
        order_count: own.length,
        realized_pnl: round(pnlOf(own)),
      }
    }),
  }
}

const OPENS_AT = 20 * HOUR

/**
 * The scenario "ready" opens the review at any hour. Otherwise it is open from 20:00 until the day
 * ends.
 */
const isOpen = (call: Call) =>
  scenarioOf(call.world).review === 'ready' || nowSeconds() >= dayStart(nowSeconds()) + OPENS_AT

function todaysReview(call: Call) {
  const known = reviews(call.world).get(call.user.id)
  // An older review stays in the map but is treated as absent.
  return known?.day === dayName(nowSeconds()) ? known : undefined
}

function review(call: Call) {
  liveAccount(call)
  const today = todaysReview(call)
  return {
    can_analyze: !today && isOpen(call),
    already_generated: Boolean(today),
    hint: call.say(
      today
        ? ['今日复盘已生成，明天可再次生成', "Today's review is ready. The next one can be written tomorrow."]
        : ['每天 20:00 后可生成一次当日 AI 复盘。', 'One AI review is available each day after 20:00.'],
    ),
    ...(today && {
      analysis: { content: today.content, generated_at: today.generatedAt, snapshot: today.snapshot },
    }),
  }
}

function writeReview(call: Call) {
  // Checked before the hour, so a user who has a review is told that and not the opening time.
  if (todaysReview(call)) throw new Refusal(['今日复盘已生成', "Today's review has been written already"])
  if (!isOpen(call)) throw new Refusal(['每天 20:00 后开放', 'It opens at 20:00 each day'])
  const snapshot = daySnapshot(call)
  const { winning_close_count_today: won, close_order_count_today: all } = snapshot
  // The difference of the two balances is the day's realized profit again, because the first was
  // derived by subtracting it.
  const pnl = round(snapshot.account_balance_now - snapshot.account_balance_start_estimate)
  reviews(call.world).set(call.user.id, {
    day: dayName(nowSeconds()),
    generatedAt: wallTime(nowSeconds()),
    snapshot,
    content: call.say([
      `今日共平仓 ${all} 笔，其中盈利 ${won} 笔，已实现盈亏 ${pnl} USDT。\n\n仓位分布较为均衡，没有出现单一策略拖累整体的情况。若晚间波动放大，建议关注杠杆较高的策略，必要时先暂停开仓。`,
      `${all} positions were closed today, ${won} of them with a gain, for ${pnl} USDT in all.\n\nThe risk was spread well: no single strategy weighed on the rest. Should the market swing more tonight, keep an eye on the strategies with high leverage and pause them if in doubt.`,
    ]),
  })
  // Reads back what was just stored, so the answer has the same form as a later read and already
  // contains the analysis.
  return review(call)
}

const TODAY = '/api/v1/exchange/weex/contract-pnl/ai-analysis/today'

export const dailyReviewCalls = [get(TODAY, 'required', review), post(TODAY, 'required', writeReview)]
