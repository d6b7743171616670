import { readNumber } from '@/api/fields'
import { exitsLeftOut, isByPercent, tpSlMode, type Exits } from './exits'
import { fieldLocks } from './fields/fieldLocks'
import { normalizeStrategyForm, readStrategy } from './form'

/** The exits with which a strategy trades, "" for a percentage that isn't known. */
export interface RunExits extends Exits {
  tpSlMode: string
}

const EXITS = ['takeProfit', 'stopLoss'] as const

/** Those that the author has locked and keeps to himself. Nobody knows them, so they have no value, and aren't sent. */
export function hiddenExits(row: unknown): Partial<Exits> {
  const { form, tpSlMode, lockedFields } = normalizeStrategyForm(row)
  const locks = fieldLocks(lockedFields)
  const known = { ...form, ...exitsLeftOut(tpSlMode) }
  const hidden = EXITS.filter((name) => locks[name] && known[name] === undefined)
  return Object.fromEntries(hidden.map((name) => [name, '']))
}

/**
 * Whether a start says nothing of the exits, because the strategy of `row` has others than two percentages, or because
 * they can't be sent as they show: its author has locked one that doesn't apply. Once the user changes one, all are
 * sent.
 */
export function leavesExits(shown: Partial<Exits>, row: object): boolean {
  const { form, tpSlMode, lockedFields } = readStrategy(row)
  const own = { ...form, ...hiddenExits(row) }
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

/** If the record of a strategy mentions neither percentage, the service may have some of its own. */
export function recordedExits(row: object): RunExits {
  const { form: own, tpSlMode = '' } = readStrategy(row)
  const { form: given } = normalizeStrategyForm(row)
  const isSilent = EXITS.every((name) => given[name] === undefined)
  const { takeProfit = '', stopLoss = '' } = isSilent
    ? { ...exitsLeftOut(tpSlMode) }
    : { ...own, ...hiddenExits(row) }
  return { takeProfit, stopLoss, tpSlMode }
}

/** Those of the strategy of `row` once a start or a save has sent the `shown` ones, or has left them as they are. */
export const exitsOnceSent = (shown: Exits, row: object): RunExits =>
  leavesExits(shown, row) ? recordedExits(row) : newExits(shown)

/** Those of a new strategy. */
export const newExits = ({ takeProfit, stopLoss }: Exits): RunExits => ({
  takeProfit,
  stopLoss,
  tpSlMode: tpSlMode(readNumber(takeProfit), readNumber(stopLoss)) ?? '',
})
