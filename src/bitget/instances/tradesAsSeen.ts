import { compactBody } from '@/api/reply'
import { PLAIN_KEYS, readInstanceForm } from '../config/form'
import { isSameSetting, type ServiceRecord } from '../config/record'
import type { BitgetInstance } from './instance'

/** What the confirmation of a start lists, except for the user's own note. */
const LISTED = PLAIN_KEYS.filter((key) => key !== 'note')
const LISTED_ACTIONS = [
  'position_mode',
  'reverse_mode',
  'opposite_signal_action',
  'take_profit_margin_ratio',
  'stop_loss_margin_ratio',
]

/** Some rows have these only outside the original record. */
const settingsOf = ({
  record,
  credentialId,
  symbol,
  timeframe,
  leverage,
}: BitgetInstance): ServiceRecord => ({
  ...record,
  ...compactBody({ credential_id: credentialId, symbol, timeframe, leverage }),
})

/**
 * Whether an instance still has the settings that the user has seen. The rows of lists don't have them all; what such
 * a row leaves out doesn't count.
 */
export function tradesAsSeen(now: BitgetInstance, seen: BitgetInstance): boolean {
  const [current, before] = [settingsOf(now), settingsOf(seen)]
  const known = LISTED.filter((key) => key in before)
  if ('position_actions' in before) known.push(...LISTED_ACTIONS)
  const [form, seenForm] = [readInstanceForm(current), readInstanceForm(before)]
  return known.every((key) => isSameSetting(key, form[key], seenForm[key]))
}
