import {
  HEDGE_POSITION_MODES,
  OPENING_REVERSES,
  dynamicParams,
  isActionParam,
  modeParams,
  parseDynamicRules,
} from './positionActions'
import type { InstanceForm } from './record'

const KEPT_WITHOUT_MODE = [
  'take_profit_margin_ratio',
  'stop_loss_margin_ratio',
  'entry_direction',
  'opening_start',
  'opening_end',
]

/**
 * Sets a choice of the position actions, with what must go along. "" leaves it to the strategy: then its partner is the
 * strategy's own too, so that the two never contradict each other.
 */
export function applyFieldChange(values: InstanceForm, key: string, value: string): InstanceForm {
  const next: Record<string, string> = { ...values, [key]: value }
  if (key === 'opposite_signal_action') {
    const reverse = next.reverse_mode ?? ''
    if (!value) next.reverse_mode = ''
    else if (value !== 'close_and_reverse') next.reverse_mode = 'none'
    else if (!OPENING_REVERSES.includes(reverse)) next.reverse_mode = 'immediate'
  }
  if (key === 'reverse_mode') next.opposite_signal_action = ACTION_OF_REVERSE[value] ?? 'close_and_reverse'

  const used = [
    ...KEPT_WITHOUT_MODE,
    ...modeParams(next),
    ...dynamicParams(parseDynamicRules(next.dynamic_protection_rule)),
  ]
  for (const name of Object.keys(next)) if (isActionParam(name) && !used.includes(name)) next[name] = ''
  return next
}

const ACTION_OF_REVERSE: Record<string, string> = { '': '', none: 'ignore', close_only: 'close_all' }

/**
 * Part of a position can only be reversed where both sides may be open: another position mode gives way. `own` is the
 * strategy's, which counts where the form names none.
 */
export function correctPositionModeForPartial(
  values: InstanceForm,
  allowed: readonly string[] = HEDGE_POSITION_MODES,
  own = '',
): InstanceForm {
  if (values.reverse_mode !== 'partial' || allowed.includes(values.position_mode || own)) return values
  return applyFieldChange(values, 'position_mode', allowed[0] ?? '')
}
