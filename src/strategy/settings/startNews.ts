import { compactBody } from '@/api/reply'
import { differingSettings, SETTING_NAMES, settingLabels, type SettingName } from './differingSettings'
import { isByPercent } from './exits'
import { fieldLocks } from './fields/fieldLocks'
import { normalizeStrategyForm, readStrategy, type StrategyForm } from './form'

/**
 * Names the settings that the author has changed since the user saw them, as far as they would apply in place of those
 * that are `sent`: because they are left out there, or locked.
 */
export function startNews(sent: object, now: object, seen: object): string[] {
  const current = readStrategy(now)
  const known = readStrategy(seen)
  const left = leftOut(sent)
  const locks: Partial<Record<SettingName, boolean>> = fieldLocks(current.lockedFields)
  // Where the strategy left something open, the user has seen the default that is sent.
  const shown = { ...normalizeStrategyForm(sent).form, ...compactBody(known.form) }
  const names = differingSettings(current.form, shown).filter((name) => left.includes(name) || locks[name])
  if (left.includes('takeProfit') && otherMode(current) !== otherMode(known)) names.push('exitExecutionMode')
  return settingLabels(names)
}

function leftOut(sent: object): SettingName[] {
  // The cycle has its own exits and amounts, but not the coin that it trades.
  if ('martingale_config' in sent) return ['symbol', 'period', 'tradeMode']
  const { form } = normalizeStrategyForm(sent)
  return SETTING_NAMES.filter((name) => !(name in form))
}

/** "" if two percentages say it all. */
const otherMode = ({ tpSlMode = '' }: StrategyForm) =>
  isByPercent(tpSlMode) ? '' : tpSlMode.trim().toLowerCase()
