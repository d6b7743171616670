import { differingSettings, settingLabels, type SettingName } from './differingSettings'
import { isByPercent } from './exits'
import { fieldLocks } from './fields/fieldLocks'
import { readStrategy, type StrategyForm } from './form'

/**
 * Names the settings that the author has changed since the user saw them, as far as they would apply in place of those
 * that are `sent`: because they are left out there, or locked.
 */
export function startNews(sent: object, now: object, seen: object): string[] {
  const current = readStrategy(now)
  const known = readStrategy(seen)
  const left = leftOut(sent)
  const locks: Partial<Record<SettingName, boolean>> = fieldLocks(current.lockedFields)
  const names = differingSettings(current.form, known.form).filter(
    (name) => left.includes(name) || locks[name],
  )
  if (left.includes('takeProfit') && otherMode(current) !== otherMode(known)) names.push('exitExecutionMode')
  return settingLabels(names)
}

function leftOut(sent: object): SettingName[] {
  // The cycle has its own exits and amounts, but not the coin that it trades.
  if ('martingale_config' in sent) return ['symbol', 'period', 'tradeMode']
  const left: SettingName[] = 'take_profit_pct' in sent ? [] : ['takeProfit', 'stopLoss']
  return 'exit_execution_mode' in sent ? left : [...left, 'exitExecutionMode']
}

/** "" if two percentages say it all. */
const otherMode = ({ tpSlMode = '' }: StrategyForm) =>
  isByPercent(tpSlMode) ? '' : tpSlMode.trim().toLowerCase()
