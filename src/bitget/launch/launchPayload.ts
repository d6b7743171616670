import { toWireId } from '@/api/fields'
import { changedActions, COUNT_KEYS, LAUNCH_KEYS, positionActionsOf } from '../config/form'
import { textOf, type InstanceForm, type ServiceRecord } from '../config/record'
import { resolveSizingMode, SIZING_FIELD_BY_MODE } from '../config/sizing'

interface Launch {
  credentialId: string
  autoStart: boolean
  symbol: string
  timeframe: string
  values: InstanceForm
  /** The strategy's own settings. Position actions are sent only if they differ from these, or with `namesActions`. */
  defaults: ServiceRecord
  namesActions?: boolean
}

const counts: readonly string[] = COUNT_KEYS

/** Everything that a launch sends. Without a leverage or a size, the strategy's own applies. */
export function buildLaunchPayload({
  credentialId,
  autoStart,
  symbol,
  timeframe,
  values,
  defaults,
  namesActions,
}: Launch) {
  const mode = resolveSizingMode(values)
  const size = textOf(values[SIZING_FIELD_BY_MODE[mode]])
  // The leverage, the limits and the note.
  const filled = LAUNCH_KEYS.filter((key) => textOf(values[key])).map((key) => {
    const value = textOf(values[key])
    return [key, counts.includes(key) ? Number(value) : value]
  })
  const actions = changedActions(values, defaults) ?? (namesActions && positionActionsOf(defaults))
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
