import { DEMO_ID } from '../accounts.ts'
import { notFound, type Call, type Fields } from '../call.ts'
import { barLength, coins, findCoin, nowSeconds } from '../market/coins.ts'
import { DAY, HOUR } from '../market/series.ts'
import { advisedStrategies, type LibraryStrategy } from '../strategies/library.ts'
import { beginRun, tradesOfRuns, type Runner, type RunTrade } from '../trading/runs.ts'
import type { Plan } from '../trading/trades.ts'
import { worldState } from '../world.ts'

export type InstanceStatus = 'created' | 'enabled' | 'paused' | 'stopped'

/** A strategy that a user runs on his Bitget account. */
export interface Instance extends Runner {
  id: string
  userId: string
  credentialId: number
  strategy: LibraryStrategy
  status: InstanceStatus
  /** In the names of the service. */
  settings: Fields
  flattenedAt: number | null
  createdAt: number
}

/** "official_trend3_BTCUSDT_1h": the pair stands in front of the timeframe. */
export const plazaId = ({ id, method, coin }: LibraryStrategy) =>
  `official_${method.type}${id.slice(-2)}_${coin.pair}_${method.timeframe}`

export const plazaStrategies = advisedStrategies.filter((_, i) => i % 3 !== 2)

export const findPlazaStrategy = (id: string) =>
  plazaStrategies.find((strategy) => plazaId(strategy) === id.trim())

export const defaultSettings = ({ coin, method, edition }: LibraryStrategy): Fields => ({
  symbol: coin.pair,
  timeframe: method.timeframe,
  leverage: edition.leverage,
  sizing_mode: 'margin',
  sizing_percent: null,
  fixed_qty: null,
  fixed_margin_usdt: '100',
  fixed_notional_usdt: null,
  max_notional_per_order: null,
  max_total_exposure: null,
  max_opening_orders: 3,
  daily_loss_limit_usdt: null,
  daily_loss_limit_ratio: '0.1',
  note: '',
  position_actions: {
    exit: {
      rules: ['take_profit_margin', 'stop_loss_margin'],
      params: { take_profit_margin_ratio: '0.8', stop_loss_margin_ratio: '0.5' },
    },
    position: { mode: 'one_way', params: { entry_direction: 'both' } },
    reverse: { mode: 'none', params: {} },
    opposite_signal_action: 'close_all',
  },
})

function marginOf({ settings }: Instance): number {
  const leverage = Number(settings.leverage) || 1
  if (settings.sizing_percent) return Number(settings.sizing_percent) * 8000
  if (settings.fixed_notional_usdt) return Number(settings.fixed_notional_usdt) / leverage
  return Number(settings.fixed_margin_usdt) || 100
}

export function planOfInstance(instance: Instance): Plan {
  const { strategy, settings } = instance
  return {
    ...strategy.plan,
    coin: findCoin(String(settings.symbol)) ?? coins[0],
    timeframe: barLength(String(settings.timeframe)) ?? HOUR,
    leverage: Number(settings.leverage) || 1,
    margin: marginOf(instance),
  }
}

export const instances = worldState(() => {
  const now = nowSeconds()
  const samples: [at: number, status: InstanceStatus, days: number][] = [
    [0, 'enabled', 26],
    [5, 'enabled', 11],
    [8, 'paused', 40],
    [13, 'created', 0],
  ]
  const list = samples.map(([at, status, days], i) => {
    const strategy = plazaStrategies[at]
    const instance: Instance = {
      id: `bgi-${1001 + i}`,
      userId: DEMO_ID,
      credentialId: 61,
      strategy,
      status,
      settings: { ...defaultSettings(strategy), fixed_margin_usdt: '300' },
      runs: [],
      flatAt: [],
      flattenedAt: null,
      createdAt: now - days * DAY - HOUR,
    }
    const to = status === 'enabled' ? null : now - 2 * DAY
    if (days) instance.runs.push({ from: now - days * DAY, to, plan: planOfInstance(instance) })
    return instance
  })
  return { list, lastId: 1100 }
})

export const instancesOf = (call: Call) =>
  instances(call.world).list.filter((it) => it.userId === call.user.id)

export function oneInstance(call: Call, id = call.params.id): Instance {
  const found = instancesOf(call).find((instance) => instance.id === id.trim())
  if (!found) throw notFound(['策略实例不存在', 'There is no such instance'])
  return found
}

export function enable(instance: Instance) {
  instance.status = 'enabled'
  beginRun(instance, planOfInstance(instance))
}

export interface InstanceTrade extends RunTrade {
  instance: Instance
}

export const tradesOfInstance = (instance: Instance): InstanceTrade[] =>
  tradesOfRuns(instance).map((trade) => ({ ...trade, instance }))
