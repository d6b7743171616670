import { CONTRACT_SIZES } from '../../src/strategy/settings/contractSizes.ts'
import { Refusal, type Fields } from '../call.ts'
import { rangeGridOn } from '../data/grids.ts'
import { barLength, coins, findCoin, priceOf } from '../market/coins.ts'
import { HOUR } from '../market/series.ts'
import { seedOf } from '../random.ts'
import { round } from '../trading/figures.ts'
import type { Plan } from '../trading/trades.ts'
import { findLibraryStrategy, type LibraryStrategy, type Stake } from './library.ts'
import { checkMartingale, entriesOf, ladderOf, martingaleSettings, USUAL_EQUITY } from './martingale.ts'
import { gridLimits, gridSettings } from './rangeGrid.ts'

/** The settings of a strategy, under the service's names. Its creator saves the same ones. */
export const DEFAULT_SETTINGS = {
  exchange: 'WEEX',
  symbol: 'BTC/USDT',
  timeframe: '15m',
  leverage: 10,
  position_mode: 'both',
  trade_mode: 'isolated_separated',
  position_count: 1,
  order_input_mode: 'quantity',
  order_quantity_unit: 'quote',
  order_quantity_value: 100 as number | null,
  order_quantity_percent: 0,
  initial_margin: 100 as number | null,
  entry_cost: null as number | null,
  take_profit_pct: 3,
  stop_loss_pct: 3,
  tp_sl_mode: 'both',
  max_positions: 1,
  max_orders_limit: 10,
  max_consecutive_losses: 5,
  auto_cancel_orders: false,
  auto_close_reverse: false,
  reverse_position: false,
  exit_execution_mode: 'exchange_tpsl',
  run_days: '[1,2,3,4,5,6,7]',
  run_time_start: '00:00',
  run_time_end: '23:59',
  filters_config: '[]',
  engine: 'pine',
}

export type Settings = typeof DEFAULT_SETTINGS & Fields

/** The extra settings of a strategy that builds its position in steps. */
function ladderSettings({ method, coin }: LibraryStrategy, leverage: number): Fields {
  if (method.ladder === 'martingale') return martingaleSettings(leverage)
  return method.ladder ? gridSettings(rangeGridOn(coin.pair)) : {}
}

/** A strategy's settings: its own ones, or those for another stake. */
export function librarySettings(strategy: LibraryStrategy, stake: Stake = strategy.edition): Settings {
  const { method, coin, exits, closes } = strategy
  const { leverage, margin } = stake
  return {
    ...DEFAULT_SETTINGS,
    symbol: `${coin.symbol}/USDT`,
    timeframe: method.timeframe,
    leverage,
    order_quantity_value: margin,
    initial_margin: margin,
    // Of the margin, so the same price takes more percent with a higher leverage.
    take_profit_pct: round(exits.takeProfit * leverage),
    stop_loss_pct: round(exits.stopLoss * leverage),
    tp_sl_mode: closes === 'nothing' ? 'none' : (method.exits ?? 'both'),
    exit_execution_mode: closes ? 'exchange_tpsl' : 'signal_close',
    ...(strategy.locked && { locked_fields: strategy.locked }),
    ...ladderSettings(strategy, leverage),
  }
}

/** In percent of the margin: the gain and the loss that end a trade, 0 if only a signal does. */
export const exitsOf = ({ tp_sl_mode: mode, take_profit_pct, stop_loss_pct }: Settings) => ({
  takeProfit: /both|tp|profit/.test(mode) ? Number(take_profit_pct) : 0,
  stopLoss: /both|sl|loss/.test(mode) ? Number(stop_loss_pct) : 0,
})

const ignoresSignals = ({ engine, exit_execution_mode, tp_sl_mode }: Settings) =>
  engine !== 'martingale' && exit_execution_mode === 'exchange_tpsl' && tp_sl_mode !== 'signal'

/** The size of an order in the unit of its mode; null if there is none. */
function amountOf(settings: Settings): unknown {
  const { order_input_mode: mode, order_quantity_unit: unit, order_quantity_value: amount } = settings
  if (mode === 'cost') return settings.entry_cost
  return amount ?? (unit === 'quote' ? settings.initial_margin : null)
}

/** The USDT that one trade ties up, however its amount was entered. */
export function marginOf(settings: Settings, equity = USUAL_EQUITY): number {
  const [entry] = entriesOf(settings, equity)
  if (entry !== undefined) return entry
  const { order_quantity_unit: unit, leverage } = settings
  const amount = amountOf(settings)
  if (unit === 'quote' || !amount) return Number(amount) || 100
  const coin = findCoin(settings.symbol) ?? coins[0]
  const size = unit === 'contracts' ? (CONTRACT_SIZES[coin.pair] ?? 1) : 1
  return (Number(amount) * size * priceOf(coin)) / (Number(leverage) || 1)
}

/** A copy trades on the same signals as the strategy that it was made from. */
export function planOf(
  id: string,
  settings: Settings,
  templateId: string | null,
  equity = USUAL_EQUITY,
): Plan {
  const template = templateId ? findLibraryStrategy(templateId) : undefined
  const direction =
    settings.position_mode === 'long' || settings.position_mode === 'short' ? settings.position_mode : 'both'
  const margin = marginOf(settings, equity)
  const { takeProfit, stopLoss } = exitsOf(settings)
  return {
    seed: template?.seed ?? seedOf(`own ${templateId ?? id}`),
    coin: findCoin(settings.symbol) ?? coins[0],
    timeframe: barLength(settings.timeframe) ?? HOUR,
    leverage: Number(settings.leverage) || 1,
    margin,
    direction,
    skill: template?.skill ?? 0.61,
    steady: !template && settings.engine === 'martingale',
    holds: ignoresSignals(settings),
    takeProfit,
    stopLoss: (margin * stopLoss) / 100,
    ...ladderOf(settings, equity),
    limits: gridLimits(settings),
  }
}

/** Members of a payload that describe the strategy itself. All others are settings. */
const ABOUT = ['name', 'description', 'source', 'template_id', 'accept_user_share_risk']

const wrong = (zh: string, en: string) => new Refusal([zh, en], { code: 422 })

/** The settings of a payload on top of the previous ones. Refuses settings that nobody can trade with. */
export function readSettings(body: Fields, before: Settings): Settings {
  const given = Object.fromEntries(Object.entries(body).filter(([key]) => !ABOUT.includes(key)))
  const locked = Array.isArray(before.locked_fields) ? before.locked_fields.map(String) : []
  const changed = locked.find((key) => key in given && String(given[key]) !== String(before[key]))
  if (changed) throw wrong('该参数已锁定，不能修改', `${changed} is locked and can't be changed`)
  const settings = { ...before, ...given } as Settings
  const coin = findCoin(String(settings.symbol))
  if (!coin) throw wrong('不支持的交易对', 'Unknown trading pair')
  settings.symbol = `${coin.symbol}/USDT`
  const leverage = Number(settings.leverage)
  if (!(Number.isInteger(leverage) && leverage >= 1 && leverage <= 200))
    throw wrong('杠杆须为1-200的整数', 'Leverage must be a whole number from 1 to 200')
  for (const key of ['take_profit_pct', 'stop_loss_pct', 'max_positions', 'max_orders_limit'] as const) {
    if (!(Number(settings[key]) >= 0)) throw wrong('参数不能为负数', `${key} must not be negative`)
  }
  if (amountOf(settings) !== null) checkAmount(settings)
  checkMartingale(settings)
  return settings
}

/** A draft needs no amount, but a strategy that trades does. */
export function checkAmount(settings: Settings) {
  if (!(Number(amountOf(settings)) > 0)) {
    throw wrong('下单数量必须大于0', 'The order amount must be above 0')
  }
  if (settings.order_quantity_unit === 'contracts' && !Number.isInteger(Number(amountOf(settings)))) {
    throw wrong('合约张数必须为整数', 'Contracts must be whole')
  }
}
