import {
  countsFactors,
  dynamicParams,
  FACTOR_PARAMS,
  HEDGE_POSITION_MODES,
  isActionParam,
  modeParams,
  OPENING_REVERSES,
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
 * Sets a choice among the position actions, and everything that depends on it. "" leaves it to the strategy. Then its
 * counterpart is left to the strategy too, so that the two never contradict each other. `own` is the original form: if
 * the user returns to one of its choices, the original numbers return too.
 */
export function applyFieldChange(
  values: InstanceForm,
  key: string,
  value: string,
  own: InstanceForm = {},
): InstanceForm {
  const next: Record<string, string> = { ...values, [key]: value }
  if (key === 'opposite_signal_action') {
    const reverse = next.reverse_mode ?? ''
    if (!value) next.reverse_mode = ''
    else if (value !== 'close_and_reverse') next.reverse_mode = 'none'
    else if (!OPENING_REVERSES.includes(reverse)) next.reverse_mode = 'immediate'
  }
  if (key === 'reverse_mode') next.opposite_signal_action = ACTION_OF_REVERSE[value] ?? 'close_and_reverse'

  const [had, wants, owns] = [paramsOf(values), paramsOf(next), paramsOf(own)]
  for (const name of Object.keys(next)) {
    const isAsked = isActionParam(name) && !KEPT_WITHOUT_MODE.includes(name)
    if (!isAsked || (wants[name] && wants[name] === had[name])) continue
    next[name] = wants[name] === owns[name] ? (own[name] ?? '') : ''
  }
  return next
}

const ACTION_OF_REVERSE: Record<string, string> = { '': '', none: 'ignore', close_only: 'close_all' }

/** The parameters that a form's choices need, and the unit of each. */
function paramsOf(form: InstanceForm): Record<string, 'factor' | 'number' | undefined> {
  const rule = form.dynamic_protection_rule
  const names: string[] = [...modeParams(form), ...dynamicParams(parseDynamicRules(rule))]
  const isFactor = (name: string) => countsFactors(rule) && FACTOR_PARAMS.includes(name)
  return Object.fromEntries(names.map((name) => [name, isFactor(name) ? 'factor' : 'number']))
}

/**
 * Part of a position can only be reversed if both sides may be open, so another position mode has to change. `own` is
 * the original form. Its mode counts if this form has none.
 */
export function correctPositionModeForPartial(
  values: InstanceForm,
  allowed: readonly string[] = HEDGE_POSITION_MODES,
  own: InstanceForm = {},
): InstanceForm {
  const mode = values.position_mode || (own.position_mode ?? '')
  if (values.reverse_mode !== 'partial' || allowed.includes(mode)) return values
  return applyFieldChange(values, 'position_mode', allowed[0] ?? '', own)
}

/** Gives a form the position mode and limits of an earlier form. */
export function restorePositionMode(
  values: InstanceForm,
  before: InstanceForm,
  own: InstanceForm,
): InstanceForm {
  const { position_mode = '' } = before
  const limits = modeParams({ position_mode }).map((name) => [name, before[name] ?? ''])
  return { ...applyFieldChange(values, 'position_mode', position_mode, own), ...Object.fromEntries(limits) }
}
