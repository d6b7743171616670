import { Refusal, type Fields } from '../call.ts'
import { MARTINGALE } from '../data/grids.ts'
import type { Ladder } from '../trading/trades.ts'

type Martingale = typeof MARTINGALE

export const martingaleSettings = { engine: 'martingale', martingale_config: MARTINGALE }

/** The equity that shares refer to, because a plan is made before its account is known. */
const USUAL_EQUITY = 10_000

const configOf = ({ engine, martingale_config }: Fields) => {
  const config = martingale_config as (Partial<Martingale> & { execution_model?: string }) | undefined
  return engine === 'martingale' && !config?.execution_model ? config : undefined
}

/** USDT of each entry of a martingale; none for any other strategy. */
export function entriesOf(settings: Fields): number[] {
  const { batch_generation, funding } = configOf(settings) ?? {}
  const unit = funding?.mode === 'account_percentage' ? USUAL_EQUITY / 100 : 1
  return batch_generation?.costs.map((cost) => cost * unit) ?? []
}

export const firstEntry = (settings: Fields): number | undefined => entriesOf(settings)[0]

export function ladderOf(settings: Fields): Ladder | undefined {
  const [, ...costs] = entriesOf(settings)
  const { add_thresholds_pct: levels = [], take_profit_pct: takeProfit = 0 } = configOf(settings) ?? {}
  return costs.length ? { adds: costs.map((cost, i) => ({ cost, at: levels[i] })), takeProfit } : undefined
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
