/*
 * Simulates a search for better strategy settings that takes a few seconds, and lets its best
 * result be applied. begin records a mode and a start time per strategy; progress is derived from
 * the clock on each status request, with no background work. Once the time is up, results replays
 * the last month with other leverages. apply goes through the same status, so it refuses until the
 * search is complete.
 */
import { Refusal, type Call } from '../call.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { get, post, put } from '../router.ts'
import { capitalOf, ownStrategy, saveSettings, type OwnStrategy } from '../strategies/own.ts'
import { isoTime } from '../strategies/rows.ts'
import { planOf } from '../strategies/settings.ts'
import { figuresOf } from '../trading/figures.ts'
import { tradesBetween } from '../trading/trades.ts'
import { worldState } from '../world.ts'

/**
 * How long a search lasts in each mode. The keys are also the modes that begin accepts.
 */
const SECONDS: Record<string, number> = { fast: 4, standard: 8, deep: 15 }
const LEVERAGES = [3, 5, 8, 10, 15]

interface Search {
  mode: string
  /**
   * In milliseconds, unlike nowSeconds.
   */
  startedAt: number
}

/** By strategy. */
const searches = worldState(
  () => new Map<string, Search>([['7001', { mode: 'fast', startedAt: Date.now() - 3 * 3600_000 }]]),
)
const tunings = worldState(() => new Map<string, { enabled: boolean; interval: number }>())

/** The same signals of the last month with other leverages, sorted by return relative to the drawdown. */
function results(strategy: OwnStrategy) {
  const now = nowSeconds()
  // The leverage in use is left out. At most one value drops out, so at least four candidates
  // remain for the top three.
  const others = LEVERAGES.filter((leverage) => leverage !== Number(strategy.settings.leverage))
  const tried = others.map((leverage) => {
    const settings = { ...strategy.settings, leverage }
    const plan = planOf(strategy.id, settings, strategy.templateId)
    // Trades that end after now are dropped, so the figures rest on finished ones.
    const trades = tradesBetween(plan, now - 30 * DAY, now).filter((trade) => trade.exitTime <= now)
    const { total_return, win_rate, max_drawdown, total_trades } = figuresOf(trades, capitalOf(strategy), now)
    const { take_profit_pct, stop_loss_pct } = settings
    return {
      config: { leverage, take_profit_pct, stop_loss_pct },
      total_return,
      win_rate,
      max_drawdown,
      total_trades,
    }
  })
  // The 3 keeps the divisor above zero and stops a tiny drawdown from dominating. A return of 12
  // with a drawdown of 3 scores 2 and beats 15 with 7, which scores 1.5.
  tried.sort((a, b) => b.total_return / (3 + b.max_drawdown) - a.total_return / (3 + a.max_drawdown))
  return tried.slice(0, 3).map((result, i) => ({ rank: i + 1, ...result }))
}

/** The progress of the search for better settings, and its results once it is done. */
export function optimisationOf(call: Call, strategy: OwnStrategy) {
  const search = searches(call.world).get(strategy.id)
  if (!search) return { status: 'idle' }
  const { mode, startedAt } = search
  // A deep search lasts 15 seconds, so after 6 of them this is 0.4 and the progress 40.
  const part = (Date.now() - startedAt) / (SECONDS[mode] * 1000)
  if (part < 1) return { status: 'running', mode, progress: Math.round(part * 100) }
  return {
    status: 'completed',
    mode,
    progress: 100,
    optimization_summary: {
      top: results(strategy),
      tested: LEVERAGES.length,
      last_tune_at: isoTime(startedAt / 1000),
      recommendation: call.say(['推荐使用排名第一的参数', 'The first result is the one to take']),
    },
  }
}

const status = (call: Call) => optimisationOf(call, ownStrategy(call))

function begin(call: Call) {
  const strategy = ownStrategy(call)
  const mode = call.query.get('mode') ?? 'fast'
  // hasOwn also rejects inherited names such as toString, which a plain lookup would find.
  if (!Object.hasOwn(SECONDS, mode)) throw new Refusal(['不支持的优化模式', 'Unknown mode'])
  // A new search replaces the earlier one for this strategy, and its progress starts from zero.
  searches(call.world).set(strategy.id, { mode, startedAt: Date.now() })
  return status(call)
}

function apply(call: Call) {
  // Results are not stored but computed again here, so what gets applied is the leader at this
  // moment.
  const found = status(call)
  if (!('optimization_summary' in found))
    throw new Refusal(['暂无可应用的优化结果', 'There is no result to apply yet'])
  const strategy = ownStrategy(call)
  const [{ config }] = found.optimization_summary?.top ?? []
  // The config overrides the leverage, take profit and stop loss; the other settings stay as they
  // are.
  saveSettings(strategy, { ...strategy.settings, ...config })
  return { id: strategy.id, config }
}

function tune(call: Call) {
  const enabled = call.query.get('enabled') === 'true'
  // A missing, zero or non-numeric interval becomes 6.
  const tuning = { enabled, interval: Number(call.query.get('interval')) || 6 }
  tunings(call.world).set(ownStrategy(call).id, tuning)
  return tuning
}

const S = '/api/v1/strategies/{id}'

export const optimisationCalls = [
  post(`${S}/optimize`, 'required', begin),
  get(`${S}/optimize/status`, 'required', status),
  post(`${S}/apply-optimize`, 'required', apply),
  put(`${S}/auto-tune`, 'required', tune),
]
