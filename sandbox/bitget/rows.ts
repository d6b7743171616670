/*
 * Turns request bodies into instances, and instances into the rows that the app reads. A new
 * instance starts from the strategy's defaults for the wanted coin and leverage, over which
 * readInstanceSettings lays the body. It joins the world's list only after the quota and the
 * settings have passed, so a refusal adds nothing.
 */
import { Refusal, type Call, type Fields } from '../call.ts'
import { findCoin, nowSeconds } from '../market/coins.ts'
import type { LibraryStrategy } from '../strategies/library.ts'
import type { Trade } from '../trading/trades.ts'
import { refuseFor } from './accounts.ts'
import {
  defaultSettings,
  flattenState,
  instances,
  instancesOf,
  isMartingale,
  plazaId,
  type Instance,
} from './instances.ts'

export const MOST_INSTANCES = 12

const CLOSE_REASONS = {
  take_profit: 'take_profit',
  stop_loss: 'stop_loss',
  signal: 'signal_exit',
  manual: 'manual_flatten',
}

export const closeReasonOf = ({ endedBy }: Trade) => CLOSE_REASONS[endedBy]

/** The exchange takes a lower one for smaller coins. */
export const highestLeverage = (symbol: unknown) => (findCoin(String(symbol))?.symbol === 'BTC' ? 125 : 50)

const SIZES = ['fixed_qty', 'fixed_margin_usdt', 'fixed_notional_usdt', 'sizing_percent']

/** The part of a body that changes an instance. Refuses what the exchange would refuse. */
export function readInstanceSettings(body: Fields, before: Fields): Fields {
  // Keys that the settings do not have, such as credential_id, are dropped here.
  const given = Object.fromEntries(Object.entries(body).filter(([key]) => key in before))
  // A new size replaces the old one: with a fixed margin of 300 before and a sizing_percent of 0.1
  // given, the margin becomes null. Otherwise both would be set, and the check below would refuse
  // the change.
  const sized = SIZES.some((key) => given[key])
  const settings: Fields = {
    ...before,
    ...(sized && Object.fromEntries(SIZES.map((key) => [key, null]))),
    ...given,
  }
  // Without one, the strategy's own applies.
  settings.leverage ??= before.leverage
  if (!findCoin(String(settings.symbol)))
    throw new Refusal(['不支持的交易对', 'Unknown symbol'], { code: 422 })
  const leverage = Number(settings.leverage)
  const highest = highestLeverage(settings.symbol)
  // Written as a negation so that NaN, from a leverage that is no number, is refused too.
  if (!(leverage >= 1 && leverage <= highest)) {
    throw new Refusal([`杠杆须在1-${highest}之间`, `Leverage must be from 1 to ${highest}`], { code: 422 })
  }
  if (SIZES.filter((key) => settings[key]).length > 1) {
    throw new Refusal(['只能选择一种下单方式', 'Choose one way to size orders'], { code: 422 })
  }
  return settings
}

export function addInstance(
  call: Call,
  strategy: LibraryStrategy,
  credentialId: number,
  body: Fields,
): Instance {
  // Deleted instances have left this list, so they free their place in the quota.
  const current = instancesOf(call).length
  if (current >= MOST_INSTANCES) {
    const quota = { kind: 'instances', limit: MOST_INSTANCES, current, remaining: 0 }
    throw refuseFor('QUOTA_EXCEEDED', ['已超出策略数量限额', 'You cannot run more strategies'], quota)
  }
  const state = instances(call.world)
  // The id is taken before the settings are read, so a refused body still uses up a number. The
  // first one made is bgi-1101.
  const made: Instance = {
    id: `bgi-${(state.lastId += 1)}`,
    userId: call.user.id,
    credentialId,
    strategy,
    status: 'created',
    settings: readInstanceSettings(body, defaultSettings(strategy, body)),
    runs: [],
    flatAt: [],
    flattenedAt: null,
    createdAt: nowSeconds(),
  }
  state.list.unshift(made)
  return made
}

/**
 * Instances keep createdAt in seconds but flattenedAt in milliseconds, so only the former is
 * multiplied here.
 */
export function instanceRow(call: Call, instance: Instance) {
  const { id, credentialId, strategy, status, settings, createdAt } = instance
  const name = call.say(strategy.name)
  return {
    instance_id: id,
    credential_id: credentialId,
    venue: 'bitget',
    bg_strategy_id: plazaId(strategy),
    strategy: isMartingale(strategy) ? 'martingale' : strategy.method.type,
    display_name: name,
    name,
    status,
    ...settings,
    ...flattenState(call, instance),
    created_at_ms: createdAt * 1000,
    updated_at_ms: createdAt * 1000,
  }
}
