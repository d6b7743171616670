import { Refusal, type Fields } from '../call.ts'
import { MARTINGALE } from '../data/grids.ts'
import type { Plan } from '../trading/trades.ts'

type Martingale = typeof MARTINGALE

/** The settings of a martingale that takes its profit once the price is 1 % beyond its average. */
export function martingaleSettings(leverage: number) {
  const [first] = MARTINGALE.batch_generation.costs
  return {
    order_quantity_value: first,
    initial_margin: first,
    take_profit_pct: leverage,
    stop_loss_pct: MARTINGALE.stop_loss_pct,
    engine: 'martingale',
    martingale_config: { ...MARTINGALE, take_profit_pct: leverage },
  }
}

/** The equity that shares refer to until a strategy starts on an account. */
export const USUAL_EQUITY = 11_600

/** Of a ladder of entries; a range grid has none. */
export const configOf = ({ engine, martingale_config }: Fields) => {
  const config = martingale_config as (Partial<Martingale> & { execution_model?: string }) | undefined
  return engine === 'martingale' && !config?.execution_model ? config : undefined
}

/** USDT of each entry of a martingale; none for any other strategy. If they exceed its cap together, it puts in nothing. */
export function entriesOf(settings: Fields, equity = USUAL_EQUITY): number[] {
  const { batch_generation, funding, max_total_cost_usdt } = configOf(settings) ?? {}
  const unit = funding?.mode === 'account_percentage' ? equity / 100 : 1
  const entries = batch_generation?.costs.map((cost) => cost * unit) ?? []
  const total = entries.reduce((sum, entry) => sum + entry, 0)
  return total > (max_total_cost_usdt ?? Infinity) ? entries.map(() => 0) : entries
}

/** How a martingale adds to its positions and closes them; undefined for any other strategy. */
export function ladderOf(settings: Fields, equity: number): Partial<Plan> | undefined {
  const config = configOf(settings)
  if (!config) return undefined
  const { add_thresholds_pct: levels = [], take_profit_pct: takeProfit, stop_loss_pct: stop = 0 } = config
  const [, ...costs] = entriesOf(settings, equity)
  const adds = costs.map((cost, i) => ({ cost, at: levels[i] }))
  return { adds, takeProfit, stopLoss: (equity * stop) / 100 }
}

const isAboveZero = (value: unknown) => typeof value === 'number' && value > 0

/** Refuses a martingale that can't run a cycle. Range grids have their own calls. */
export function checkMartingale(settings: Fields) {
  const config = configOf(settings)
  if (!config) return
  const costs = config.batch_generation?.costs ?? []
  const thresholds = config.add_thresholds_pct ?? []
  const stop = config.stop_loss_pct
  if (costs.length < 2 || !costs.every(isAboveZero) || thresholds.length !== costs.length - 1)
    throw new Refusal(['分档配置不正确', 'The batches are wrong'], { code: 422 })
  if (thresholds.some((it, at) => !(it > (thresholds[at - 1] ?? 0) && it < 100)))
    throw new Refusal(['加仓阈值须逐档递增', 'The thresholds must rise'], { code: 422 })
  if (!isAboveZero(config.take_profit_pct) || !isAboveZero(stop))
    throw new Refusal(['止盈止损须大于 0', 'Take profit and stop loss must be above 0'], { code: 422 })
  const budget = costs.reduce((sum, cost) => sum + cost, Number(stop))
  if (config.funding?.mode === 'account_percentage' && Number(budget.toFixed(8)) > 100)
    throw new Refusal(['各档与止损合计超过 100%', 'Batches and stop loss exceed 100%'], { code: 422 })
}
