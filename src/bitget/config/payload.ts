/*
 * Turns the flat text form into the request bodies for editing and launching an instance, and
 * picks the refused step out of the reply to an edit. Both builders find the size through its mode
 * and compare position actions the same way, but an edit is measured against the instance and a
 * launch against the strategy's defaults.
 */
import { toWireId } from '@/api/fields'
import { COUNT_KEYS, isActionKey, LIMIT_KEYS, positionActionsOf, readInstanceForm } from './form'
import { buildPositionActions } from './positionActions'
import { isSameSetting, recordOf, textOf, type InstanceForm, type ServiceRecord } from './record'
import { resolveSizingMode, SIZING_FIELD_BY_MODE, SIZING_FIELDS } from './sizing'

const isIn = (keys: readonly string[], key: string) => keys.includes(key)

/** The position actions to send; none if the form says the same as the record. */
function changedActions(values: InstanceForm, record: ServiceRecord): ServiceRecord | undefined {
  const own = positionActionsOf(record)
  // Both forms go through the same builder on the same stored actions, so only what the user
  // changed can make the two texts differ.
  const [next, before] = [values, readInstanceForm(record)].map((form) => buildPositionActions(form, own))
  return JSON.stringify(next) === JSON.stringify(before) ? undefined : next
}

/** An edit sends only what has changed. An emptied limit or count is sent as null. */
export function buildInstanceConfigDiff(
  values: InstanceForm,
  instance: ServiceRecord,
): Record<string, unknown> {
  // The form's own keys are passed along because settings from the service's catalogue would
  // otherwise be missing here and look changed.
  const before = readInstanceForm(instance, Object.keys(values))
  const body: Record<string, unknown> = {}
  for (const [key, text] of Object.entries(values)) {
    const value = text.trim()
    // Size and position actions are skipped because they are sent as a whole below.
    if (
      isSameSetting(key, value, before[key]) ||
      isActionKey(key) ||
      key === 'sizing_mode' ||
      isIn(SIZING_FIELDS, key)
    )
      continue
    if (isIn(COUNT_KEYS, key)) body[key] = value ? Number(value) : null
    else if (isIn(LIMIT_KEYS, key) || key === 'note') body[key] = value || null
    else if (value) body[key] = key === 'credential_id' ? toWireId(value) : value
  }

  const mode = resolveSizingMode(values)
  if (
    mode !== resolveSizingMode(before) ||
    SIZING_FIELDS.some((field) => !isSameSetting(field, values[field], before[field]))
  ) {
    // Every size field is written, so an amount from the previous mode is cleared: 0.1 in
    // `sizing_percent` goes out with null for the others.
    for (const field of SIZING_FIELDS)
      body[field] = (field === SIZING_FIELD_BY_MODE[mode] && textOf(values[field])) || null
    body.sizing_mode = mode
  }
  const actions = changedActions(values, instance)
  return actions ? { ...body, position_actions: actions } : body
}

interface Launch {
  credentialId: string
  autoStart: boolean
  symbol: string
  timeframe: string
  values: InstanceForm
  /** The strategy's own settings, for anything that the form leaves empty. */
  defaults: ServiceRecord
}

/** Everything that a launch may contain. The service refuses any other setting. */
export const LAUNCH_KEYS: readonly string[] = [...COUNT_KEYS, ...LIMIT_KEYS, 'note']

export function buildLaunchPayload({ credentialId, autoStart, symbol, timeframe, values, defaults }: Launch) {
  const mode = resolveSizingMode(values)
  // Without a size, the mode is left out too, and the strategy's own sizing stays.
  const size = textOf(values[SIZING_FIELD_BY_MODE[mode]])
  const filled = LAUNCH_KEYS.filter((key) => textOf(values[key])).map((key) => {
    const value = textOf(values[key])
    return [key, isIn(COUNT_KEYS, key) ? Number(value) : value]
  })
  const actions = changedActions(values, defaults)
  // The order matters: both daily limits start as null, and `filled` must come later to replace
  // them with what the user typed.
  return {
    credential_id: toWireId(credentialId),
    auto_start: autoStart,
    ...(symbol && { symbol: symbol.trim().toUpperCase() }),
    ...(timeframe && { timeframe: timeframe.trim() }),
    daily_loss_limit_usdt: null,
    daily_loss_limit_ratio: null,
    ...(Object.fromEntries(filled) as Record<string, unknown>),
    ...(size && { [SIZING_FIELD_BY_MODE[mode]]: size, sizing_mode: mode }),
    ...(actions && { position_actions: actions }),
  }
}

/** The first step of an edit that the service refused; null if there is none. */
export function refusedStep(reply: unknown): { step: string; reason: string } | undefined {
  const { ok, steps, note } = recordOf(reply)
  // Only an exact false counts as a refusal; a reply without `ok` gives undefined.
  if (ok !== false) return undefined
  // If no step is marked as failed, the step is empty and the reason comes from the note.
  const refused = recordOf((Array.isArray(steps) ? steps : []).find((step) => recordOf(step).ok === false))
  return { step: textOf(refused.step), reason: textOf(refused.reason) || textOf(note) }
}
