import { exitsLeftOut, isByPercent, type Exits } from './exits'
import { fieldLocks } from './fields/fieldLocks'
import { normalizeStrategyForm, readStrategy } from './form'

const EXITS = ['takeProfit', 'stopLoss'] as const

/**
 * Whether a start says nothing of the exits, because the strategy of `row` has others than two percentages, or because
 * they can't be sent as they show: its author has locked one that doesn't apply. Once the user changes one, all are
 * sent.
 */
export function leavesExits(shown: Partial<Exits>, row: object): boolean {
  const { form: own, tpSlMode, lockedFields } = readStrategy(row)
  if (EXITS.some((name) => shown[name] !== own[name])) return false
  const { form: given } = normalizeStrategyForm(row)
  const locks = fieldLocks(lockedFields)
  const leftOut = exitsLeftOut(tpSlMode) ?? {}
  return (
    !isByPercent(tpSlMode) ||
    EXITS.every((name) => given[name] === undefined) ||
    EXITS.some((name) => locks[name] && name in leftOut)
  )
}
