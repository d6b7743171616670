import { differingSettings } from '@/strategy/settings/differingSettings'
import { isBySignal } from '@/strategy/settings/exits'
import { normalizeStrategyForm, readStrategy } from '@/strategy/settings/form'
import { buildMartingaleSummary, buildRangeGridSummary } from './startSettings'

/**
 * Whether a strategy still has the settings of a record that the user has seen. The rows of lists don't have them all;
 * what such a row leaves out doesn't count.
 */
export function tradesAsSeen(now: object, seen: object): boolean {
  const cycle = cycleTexts(seen)
  if (cycle) return cycle === cycleTexts(now)
  const held = Object.keys(normalizeStrategyForm(seen).form)
  // Without a percentage, there is none of them.
  if ('take_profit_pct' in seen) held.push('takeProfit')
  if ('stop_loss_pct' in seen) held.push('stopLoss')
  const differing = differingSettings(readStrategy(seen).form, readStrategy(now).form)
  return (
    !differing.some((name) => held.includes(name)) && ('tp_sl_mode' in seen ? hasSameExits(now, seen) : true)
  )
}

/** Whether its positions still end in the same way. */
export function hasSameExits(now: object, seen: object): boolean {
  const [one, other] = [readStrategy(now), readStrategy(seen)]
  const differing = differingSettings(one.form, other.form)
  return (
    isBySignal(one.tpSlMode) === isBySignal(other.tpSlMode) &&
    !differing.some((name) => name === 'takeProfit' || name === 'stopLoss')
  )
}

/** What the user sees of a martingale or a range grid; "" for any other strategy. */
const cycleTexts = (row: object) =>
  [...buildMartingaleSummary(row), ...buildRangeGridSummary(row)].map(({ value }) => value).join()
