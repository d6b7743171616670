import { ACTION_PARAMS, buildPositionActions, readActionValue, type ActionKey } from './positionActions'
import { isSameSetting, recordOf, textOf, type InstanceForm, type ServiceRecord } from './record'
import { SIZING_FIELDS } from './sizing'

/** These can be empty: then the service applies no limit. */
export const LIMIT_KEYS = [
  'max_notional_per_order',
  'max_total_exposure',
  'daily_loss_limit_usdt',
  'daily_loss_limit_ratio',
] as const

/** Sent as numbers. */
export const COUNT_KEYS = ['leverage', 'max_opening_orders'] as const

/** Besides account, market, size and position actions, a launch may contain only these: the service refuses others. */
export const LAUNCH_KEYS: readonly string[] = [...COUNT_KEYS, ...LIMIT_KEYS, 'note']

/** All other settings, apart from the position actions. */
const PLAIN_KEYS = [
  'credential_id',
  'symbol',
  'timeframe',
  'sizing_mode',
  ...SIZING_FIELDS,
  ...COUNT_KEYS,
  ...LIMIT_KEYS,
  'note',
]

const ACTION_KEYS = [
  'position_mode',
  'reverse_mode',
  'opposite_signal_action',
  'dynamic_protection_rule',
  ...Object.keys(ACTION_PARAMS),
] as ActionKey[]

/** Everything that a form may contain. The service's catalogue may add more. */
export const FORM_KEYS: readonly string[] = [...PLAIN_KEYS, ...ACTION_KEYS]

export const isActionKey = (key: string): key is ActionKey => (ACTION_KEYS as string[]).includes(key)

/** Left empty in a launch, this has the strategy's own value. For the limits of a mode, empty means none. */
export const hasDefault = (key: string) =>
  !isActionKey(key) || key === 'take_profit_margin_ratio' || key === 'stop_loss_margin_ratio'

export const positionActionsOf = (record: ServiceRecord): ServiceRecord => recordOf(record.position_actions)

/** A strategy's defaults with all position actions in one place. Some may stand at the top, where they count first. */
export function gatherActions(defaults: ServiceRecord): ServiceRecord {
  const atTop = ACTION_KEYS.filter((key) => typeof defaults[key] !== 'object' && textOf(defaults[key]))
  if (!atTop.length) return defaults
  const values = {
    ...readInstanceForm(defaults),
    ...Object.fromEntries(atTop.map((key) => [key, textOf(defaults[key])])),
  }
  return { ...defaults, position_actions: buildPositionActions(values, positionActionsOf(defaults)) }
}

/** The form for a record. The service's catalogue may have more settings than the app knows. */
export function readInstanceForm(record: ServiceRecord, moreKeys: readonly string[] = []): InstanceForm {
  const actions = positionActionsOf(record)
  return Object.fromEntries([
    ...[...PLAIN_KEYS, ...moreKeys].map((key) => [key, textOf(record[key])]),
    ...ACTION_KEYS.map((key) => [key, readActionValue(actions, key)]),
    ['symbol', textOf(record.symbol).toUpperCase()],
  ])
}

/** The position actions to send; none if the form says the same as the record. */
export function changedActions(values: InstanceForm, record: ServiceRecord): ServiceRecord | undefined {
  const own = positionActionsOf(record)
  const [next, before] = [values, readInstanceForm(record)].map((form) => buildPositionActions(form, own))
  return JSON.stringify(next) === JSON.stringify(before) ? undefined : next
}

/** The form for a launch: the strategy's defaults, except for the limit of the daily loss, which each user sets. */
export const buildLaunchDefaults = (defaults: ServiceRecord, moreKeys?: readonly string[]): InstanceForm => ({
  ...readInstanceForm(defaults, moreKeys),
  daily_loss_limit_usdt: '',
  daily_loss_limit_ratio: '',
})

/**
 * Defaults change with the coin and the leverage. Anything that the user hasn't changed follows them. The size follows
 * only as a whole, with its mode.
 */
export function followDefaults(values: InstanceForm, before: InstanceForm, now: InstanceForm): InstanceForm {
  const sizing = ['sizing_mode', ...SIZING_FIELDS]
  const isChanged = (key: string) => !isSameSetting(key, values[key], before[key])
  const isSizeTouched = sizing.some(isChanged)
  const isTouched = (key: string) => (sizing.includes(key) ? isSizeTouched : isChanged(key))
  return Object.fromEntries(
    Object.entries({ ...values, ...now }).map(([key, value]) => [
      key,
      isTouched(key) ? (values[key] ?? '') : value,
    ]),
  )
}
