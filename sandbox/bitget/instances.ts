import { DEMO_ID } from '../accounts.ts'
import { notFound, type Call, type Fields, type Text } from '../call.ts'
import { barLength, coins, findCoin, nowSeconds, priceOf, type Coin } from '../market/coins.ts'
import { HOUR } from '../market/series.ts'
import { MARTINGALE } from '../data/grids.ts'
import { advisedStrategies, officialStrategies, type LibraryStrategy } from '../strategies/library.ts'
import { martingaleSettings } from '../strategies/martingale.ts'
import { exitsOf, librarySettings } from '../strategies/settings.ts'
import { decimal, pnlOf } from '../trading/figures.ts'
import { sampleDay } from '../trading/history.ts'
import {
  beginRun,
  CLOSING_SECONDS,
  flatten,
  tradesOfRuns,
  type Runner,
  type RunTrade,
} from '../trading/runs.ts'
import type { Plan } from '../trading/trades.ts'
import { scenarioOf } from '../scenarios.ts'
import { worldState } from '../world.ts'
import { oneAccount, type BitgetAccount } from './accounts.ts'

export type InstanceStatus = 'created' | 'enabled' | 'paused' | 'stopped' | 'stopping'

/** A strategy that a user runs on a Bitget account. */
export interface Instance extends Runner {
  id: string
  userId: string
  credentialId: number
  strategy: LibraryStrategy
  status: InstanceStatus
  /** In the names of the service. */
  settings: Fields
  /** What its account had available when it started last. Shares refer to this. */
  funds?: number
  /** When the user asked to close everything, in ms. */
  flattenedAt: number | null
  createdAt: number
  /** Always holds something. */
  isSteady?: boolean
  isDeleted?: true
}

/** "official_trend3_BTCUSDT_1h": the pair comes before the timeframe. */
export const plazaId = ({ id, method, coin }: LibraryStrategy) =>
  `official_${method.type}${id.slice(-2)}_${coin.pair}_${method.timeframe}`

/** They add to losing positions, and say so. */
export const isMartingale = ({ method }: LibraryStrategy) => method.ladder === 'martingale'
/** It leaves size and exits to its batches. */
const martingale = officialStrategies.find(isMartingale)!
/** It has an order size, a take-profit and a stop-loss besides. */
const guardedMartingale = officialStrategies.find(
  (it) => isMartingale(it) && it.method !== martingale.method,
)!

/** Bitget closes positions at both exits or at none. */
const hasOneExit = ({ method }: LibraryStrategy) => method.exits === 'stop_loss'

export const plazaStrategies = [
  ...advisedStrategies.filter((strategy, i) => i % 3 !== 2 && !hasOneExit(strategy)),
  martingale,
  guardedMartingale,
]

/** Of each batch, in percent of the account's funds. */
const MARTINGALE_COSTS = [2, 4, 8]
const MARTINGALE_STEPS = [2, 5]

/** The funds of the account, for the instances that have always been there. */
const USUAL_FUNDS = 8000

const targetOf = ({ edition }: LibraryStrategy) => martingaleSettings(edition.leverage).take_profit_pct

/** It closes at its own exits, or at those of its settings (in percent of the margin), whichever come first. */
function martingalePlan(strategy: LibraryStrategy, funds: number, takeProfit: number, stopLoss: number) {
  const [margin, ...adds] = MARTINGALE_COSTS.map((cost) => (cost / 100) * funds)
  const most = adds.reduce((sum, cost) => sum + cost, margin)
  return {
    margin,
    adds: adds.map((cost, i) => ({ cost, at: MARTINGALE_STEPS[i] })),
    takeProfit: Math.min(targetOf(strategy), takeProfit || Infinity),
    stopLoss: Math.min((MARTINGALE.stop_loss_pct / 100) * funds, (most * stopLoss) / 100 || Infinity),
  }
}

/** The parameters of a martingale, in the names of the relay. */
export const paramsOf = (strategy: LibraryStrategy): Fields =>
  isMartingale(strategy)
    ? {
        martingale: {
          funding: { mode: 'account_percentage' },
          batch_generation: { costs: MARTINGALE_COSTS },
          add_thresholds_pct: MARTINGALE_STEPS,
          take_profit_pct: targetOf(strategy),
          stop_loss_basis: 'equity_budget',
          stop_loss_pct: MARTINGALE.stop_loss_pct,
          cooldown_seconds: 0,
        },
      }
    : {}

/** Every seventh strategy may hold both sides at once, with limits for that. */
const positionOf = (strategy: LibraryStrategy): Fields =>
  Number(strategy.id) % 7 === 0
    ? {
        mode: 'hedge_limited',
        params: {
          entry_direction: 'both',
          max_net_exposure_usdt: '2000',
          max_long_lots: 2,
          max_short_lots: 2,
        },
      }
    : { mode: 'one_way', params: { entry_direction: 'both' } }

export const findPlazaStrategy = (id: string) =>
  plazaStrategies.find((strategy) => plazaId(strategy) === id.trim())

/** How an order is sized: always in exactly one way, or in none. */
const sized = (sizing_mode: string | null, field = '', size = ''): Fields => ({
  sizing_percent: null,
  fixed_qty: null,
  fixed_margin_usdt: null,
  fixed_notional_usdt: null,
  sizing_mode,
  ...(field && { [field]: size }),
})

/** Every fifth strategy counts its orders in coins, with a different number for each coin. */
function sizeOf(strategy: LibraryStrategy, coin: Coin): Fields {
  if (strategy === martingale) return sized(null)
  const { margin, leverage } = strategy.edition
  if (Number(strategy.id) % 5 !== 3) return sized('margin', 'fixed_margin_usdt', String(margin))
  const amount = (margin * leverage) / coin.series.base
  return sized('quantity', 'fixed_qty', decimal(Number(amount.toPrecision(1)), 8))
}

/** Where a strategy closes its positions with a leverage, in percent of the margin, besides a martingale's own rules. */
export function exitsWith(strategy: LibraryStrategy, leverage = strategy.edition.leverage) {
  if (strategy === martingale) return { takeProfit: 0, stopLoss: 0 }
  if (strategy === guardedMartingale)
    return { takeProfit: 2 * leverage, stopLoss: Math.min(6 * leverage, 90) }
  return exitsOf(librarySettings(strategy, { ...strategy.edition, leverage }))
}

const ratioOf = (percent: number) => decimal(percent / 100, 4)

function exitActions(strategy: LibraryStrategy, leverage: number) {
  const { takeProfit, stopLoss } = exitsWith(strategy, leverage)
  return {
    rules: [...(takeProfit ? ['take_profit_margin'] : []), ...(stopLoss ? ['stop_loss_margin'] : [])],
    params: {
      ...(takeProfit && { take_profit_margin_ratio: ratioOf(takeProfit) }),
      ...(stopLoss && { stop_loss_margin_ratio: ratioOf(stopLoss) }),
    } as Fields,
  }
}

/** The strategy's own settings for a coin and a leverage. */
export function defaultSettings(strategy: LibraryStrategy, { symbol, leverage }: Fields = {}): Fields {
  const coin = findCoin(String(symbol ?? '')) ?? strategy.coin
  const times = Number(leverage) || strategy.edition.leverage
  return {
    symbol: coin.pair,
    timeframe: strategy.method.timeframe,
    leverage: times,
    ...sizeOf(strategy, coin),
    max_notional_per_order: null,
    max_total_exposure: null,
    max_opening_orders: 3,
    daily_loss_limit_usdt: null,
    daily_loss_limit_ratio: '0.1',
    note: '',
    position_actions: {
      exit: exitActions(strategy, times),
      position: positionOf(strategy),
      reverse: { mode: 'none', params: {} },
      opposite_signal_action: 'close_all',
    },
  }
}

/** Some strategies name their exits at the top of their defaults, where they count before their position actions. */
export function startDefaults(strategy: LibraryStrategy, wanted: Fields): Fields {
  const settings = defaultSettings(strategy, wanted)
  if (Number(strategy.id) % 5 !== 3 && strategy !== guardedMartingale) return settings
  const { exit, ...others } = settings.position_actions as { exit: ReturnType<typeof exitActions> }
  return { ...settings, ...exit.params, position_actions: others }
}

function marginOf({ settings, funds = USUAL_FUNDS }: Instance): number {
  const leverage = Number(settings.leverage) || 1
  if (settings.sizing_percent) return Number(settings.sizing_percent) * funds
  if (settings.fixed_notional_usdt) return Number(settings.fixed_notional_usdt) / leverage
  const coin = findCoin(String(settings.symbol))
  if (settings.fixed_qty && coin) return (Number(settings.fixed_qty) * priceOf(coin)) / leverage
  return Number(settings.fixed_margin_usdt) || 100
}

export function planOfInstance(instance: Instance): Plan {
  const { strategy, settings } = instance
  const { exit } = settings.position_actions as { exit: ReturnType<typeof exitActions> }
  const percentOf = (name: string) => 100 * Number(exit.params[name] ?? 0)
  const margin = marginOf(instance)
  const [takeProfit, stopLoss] = [percentOf('take_profit_margin_ratio'), percentOf('stop_loss_margin_ratio')]
  return {
    seed: strategy.seed,
    skill: strategy.skill,
    direction: 'both',
    coin: findCoin(String(settings.symbol)) ?? coins[0],
    timeframe: barLength(String(settings.timeframe)) ?? HOUR,
    leverage: Number(settings.leverage) || 1,
    margin,
    steady: instance.isSteady,
    takeProfit,
    stopLoss: (margin * stopLoss) / 100,
    ...(isMartingale(strategy) &&
      martingalePlan(strategy, instance.funds ?? USUAL_FUNDS, takeProfit, stopLoss)),
  }
}

/** Asks the runner to close everything. That takes some seconds, and may fail. */
export function requestFlatten(call: Call, instance: Instance) {
  instance.flattenedAt = Date.now()
  const fails = scenarioOf(call.world).flatten === 'failed'
  if (!fails) flatten(instance, CLOSING_SECONDS)
}

export function flattenState(call: Call, { flattenedAt }: Instance) {
  const fails = scenarioOf(call.world).flatten === 'failed'
  const isOver = flattenedAt !== null && Date.now() - flattenedAt > CLOSING_SECONDS * 1000
  const [state, text]: [string, Text] = !flattenedAt
    ? ['none', ['', '']]
    : !isOver
      ? ['requested', ['', '']]
      : fails
        ? ['failed', ['交易所拒绝了平仓', 'The exchange has refused to close them']]
        : ['done', ['已全部平仓', 'All positions closed']]
  return { flatten_state: state, flatten_result: call.say(text), flatten_requested_at_ms: flattenedAt }
}

export const instances = worldState(() => {
  const samples: [at: number, status: InstanceStatus, from?: number, to?: number][] = [
    [0, 'enabled', 16],
    [5, 'enabled', 45],
    [8, 'paused', 4, 54],
    [13, 'created'],
    [2, 'stopped', 0, 30],
    [plazaStrategies.indexOf(martingale), 'enabled', 38],
  ]
  const list = samples.map(([at, status, first, last], i) => {
    const strategy = plazaStrategies[at]
    const from = first === undefined ? nowSeconds() : sampleDay(first)
    const instance: Instance = {
      id: `bgi-${1001 + i}`,
      userId: DEMO_ID,
      credentialId: 61,
      strategy,
      status,
      settings: {
        ...defaultSettings(strategy),
        ...(strategy !== martingale && sized('margin', 'fixed_margin_usdt', '300')),
      },
      runs: [],
      flatAt: [],
      flattenedAt: null,
      createdAt: from - HOUR,
      isSteady: i === 0 || strategy === martingale,
    }
    const to = last ? sampleDay(last) : null
    if (status !== 'created') instance.runs.push({ from, to, plan: planOfInstance(instance), account: 61 })
    if (to) instance.flatAt.push(to)
    return instance
  })
  return { list, lastId: 1100, deleted: [] as Instance[] }
})

export const instancesOf = (call: Call) =>
  instances(call.world).list.filter((it) => it.userId === call.user.id)

export function oneInstance(call: Call, id = call.params.id): Instance {
  const found = instancesOf(call).find((instance) => instance.id === id.trim())
  if (!found) throw notFound(['策略实例不存在', 'There is no such instance'])
  return found
}

/** Closes nothing: open positions stay on the account. */
export function removeInstance(call: Call, instance: Instance) {
  const { list, deleted } = instances(call.world)
  instance.isDeleted = true
  list.splice(list.indexOf(instance), 1)
  deleted.push(instance)
}

/** All trades on the user's accounts, also those of deleted instances. */
export const allTrades = (call: Call) => {
  const { list, deleted } = instances(call.world)
  return [...list, ...deleted].filter(({ userId }) => userId === call.user.id).flatMap(tradesOfInstance)
}

export function enable(call: Call, instance: Instance) {
  instance.status = 'enabled'
  run(call, instance)
}

/** Begins to trade, with shares of what the account has now. */
export function run(call: Call, instance: Instance) {
  // Positions of nothing would have no price.
  instance.funds = Math.max(1, fundsOf(call, oneAccount(call, instance.credentialId)).available)
  beginRun(instance, planOfInstance(instance), instance.credentialId)
}

/** What an account is worth, and how much of that its positions tie up. */
export function fundsOf(call: Call, { id, deposit }: BitgetAccount) {
  const trades = allTrades(call).filter(({ credentialId }) => credentialId === id)
  const margin = trades.reduce((sum, trade) => sum + (trade.open ? trade.margin : 0), 0)
  const total = deposit + pnlOf(trades)
  return { total, margin, available: Math.max(0, total - margin) }
}

export interface InstanceTrade extends RunTrade {
  instance: Instance
  /** The account on which it was opened: it stays there, wherever the instance goes. */
  credentialId: number
}

export const tradesOfInstance = (instance: Instance): InstanceTrade[] =>
  tradesOfRuns(instance).map((trade) => ({ ...trade, instance, credentialId: trade.account! }))
