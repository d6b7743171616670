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
  if ('tp_sl_mode' in seen) held.push(...EXITS)
  return !differences(now, seen).some((name) => held.includes(name))
}

const EXITS = ['takeProfit', 'stopLoss', 'tpSlMode']

/** Whether its positions still end in the same way. */
export const hasSameExits = (now: object, seen: object) =>
  !differences(now, seen).some((name) => EXITS.includes(name))

function differences(one: object, other: object): string[] {
  const [now, seen] = [readStrategy(one), readStrategy(other)]
  const differing: string[] = differingSettings(now.form, seen.form)
  return isBySignal(now.tpSlMode) === isBySignal(seen.tpSlMode) ? differing : [...differing, 'tpSlMode']
}

/** What the user sees of a martingale or a range grid; "" for any other strategy. */
const cycleTexts = (row: object) =>
  [...buildMartingaleSummary(row), ...buildRangeGridSummary(row)].map(({ value }) => value).join()
