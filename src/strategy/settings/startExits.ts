import { differingSettings, settingLabels, type SettingName } from './differingSettings'
import { exitsLeftOut, isByPercent, type Exits } from './exits'
import { fieldLocks } from './fields/fieldLocks'
import { normalizeStrategyForm, readStrategy, type StrategyForm } from './form'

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

/**
 * Names the exits that the author has changed since the user saw them, as far as they would apply in place of those
 * that are `sent`.
 */
export function exitNews(sent: object, now: object, seen: object): string[] {
  const current = readStrategy(now)
  const known = readStrategy(seen)
  const locks = fieldLocks(current.lockedFields)
  const isLeft = !('take_profit_pct' in sent)
  const applies: Partial<Record<SettingName, boolean>> = {
    takeProfit: isLeft || locks.takeProfit,
    stopLoss: isLeft || locks.stopLoss,
    exitExecutionMode: !('exit_execution_mode' in sent),
  }
  const names = differingSettings(current.form, known.form).filter((name) => applies[name])
  if (isLeft && otherMode(current) !== otherMode(known)) names.push('exitExecutionMode')
  return settingLabels(names)
}

/** "" if two percentages say it all. */
const otherMode = ({ tpSlMode = '' }: StrategyForm) =>
  isByPercent(tpSlMode) ? '' : tpSlMode.trim().toLowerCase()
