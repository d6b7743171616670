/*
 * Compares an edited form with the instance it came from to build the body of an update, and reads
 * from the reply which step was refused. Plain settings are compared one by one, the size is sent
 * as a group, and the position actions are left to changedActions.
 */
import { toWireId } from '@/api/fields'
import { changedActions, COUNT_KEYS, isActionKey, LIMIT_KEYS, readInstanceForm } from '../config/form'
import { isSameSetting, recordOf, textOf, type InstanceForm, type ServiceRecord } from '../config/record'
import { resolveSizingMode, SIZING_FIELD_BY_MODE, SIZING_FIELDS } from '../config/sizing'

const isIn = (keys: readonly string[], key: string) => keys.includes(key)

/** An edit sends only what has changed. An emptied limit or count is sent as null. */
export function buildInstanceConfigDiff(
  values: InstanceForm,
  instance: ServiceRecord,
): Record<string, unknown> {
  // Reading the same keys that the form holds gives each of its values a counterpart to compare
  // with.
  const before = readInstanceForm(instance, Object.keys(values))
  const body: Record<string, unknown> = {}
  for (const [key, text] of Object.entries(values)) {
    const value = text.trim()
    if (
      isSameSetting(key, value, before[key]) ||
      isActionKey(key) ||
      key === 'sizing_mode' ||
      isIn(SIZING_FIELDS, key)
    )
      continue
    // Number('') is 0, which would be a count of its own, so an empty text becomes null before it
    // is converted.
    if (isIn(COUNT_KEYS, key)) body[key] = value ? Number(value) : null
    else if (isIn(LIMIT_KEYS, key) || key === 'note') body[key] = value || null
    else if (value) body[key] = key === 'credential_id' ? toWireId(value) : value
  }

  const mode = resolveSizingMode(values)
  if (
    mode !== resolveSizingMode(before) ||
    SIZING_FIELDS.some((field) => !isSameSetting(field, values[field], before[field]))
  ) {
    // One changed size field rewrites them all: with the mode margin and a margin of 50,
    // fixed_margin_usdt is '50' and the others are null, whatever the form still holds for them.
    for (const field of SIZING_FIELDS)
      body[field] = (field === SIZING_FIELD_BY_MODE[mode] && textOf(values[field])) || null
    body.sizing_mode = mode
  }
  const actions = changedActions(values, instance)
  return actions ? { ...body, position_actions: actions } : body
}

/** The first step of an edit that the service refused; undefined if there is none. */
export function refusedStep(reply: unknown): { step: string; reason: string } | undefined {
  const { ok, steps, note } = recordOf(reply)
  if (ok !== false) return undefined
  // The search stops at the first failure, so later failed steps are not reported.
  const refused = recordOf((Array.isArray(steps) ? steps : []).find((step) => recordOf(step).ok === false))
  return { step: textOf(refused.step), reason: textOf(refused.reason) || textOf(note) }
}
