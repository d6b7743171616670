import { isSameSetting, recordOf, textOf, type InstanceForm, type ServiceRecord } from './record'

/*
 * `position_actions` says how an instance holds, protects and reverses its positions. The form has all of that in one
 * flat record. Here it is split up, and put together again on top of the stored actions, which may contain more than
 * the form knows.
 */

type Group = 'exit' | 'position' | 'reverse'

/** The place of each parameter. */
export const ACTION_PARAMS = {
  take_profit_margin_ratio: 'exit',
  stop_loss_margin_ratio: 'exit',
  trail_start_ratio: 'exit',
  trail_drawdown_ratio: 'exit',
  trail_step_ratio: 'exit',
  break_even_trigger_ratio: 'exit',
  break_even_offset_ratio: 'exit',
  max_holding_seconds: 'exit',
  protect_update_interval_seconds: 'exit',
  entry_direction: 'position',
  opening_start: 'position',
  opening_end: 'position',
  reduce_first_ratio: 'position',
  max_lots: 'position',
  max_long_lots: 'position',
  max_short_lots: 'position',
  max_net_exposure_usdt: 'position',
  max_gross_exposure_usdt: 'position',
  leg_exposure_limit_usdt: 'position',
  reverse_ratio: 'reverse',
  reverse_intent_ttl_seconds: 'reverse',
  reverse_cooldown_seconds: 'reverse',
  reverse_max_per_day: 'reverse',
} as const satisfies Record<string, Group>

export type ActionParam = keyof typeof ACTION_PARAMS
export type ActionKey =
  ActionParam | 'position_mode' | 'reverse_mode' | 'opposite_signal_action' | 'dynamic_protection_rule'

export const isActionParam = (key: string): key is ActionParam => Object.hasOwn(ACTION_PARAMS, key)

/** Whether it says when a position closes by itself. */
const isExitSetting = (key: string) =>
  key === 'dynamic_protection_rule' || (isActionParam(key) && ACTION_PARAMS[key] === 'exit')

/** Shares of the margin. */
export const isPercentRatioField = (key: string) => isExitSetting(key) && key.endsWith('_ratio')

export const HEDGE_POSITION_MODES: readonly string[] = [
  'hedge_independent',
  'hedge_limited',
  'hedge_then_net',
]
/** In these modes, an opposite signal may open a second position. */
export const OPEN_HEDGE_POSITION_MODES: readonly string[] = ['hedge_independent', 'hedge_limited']

export const FIXED_EXIT_RULES = ['take_profit_margin', 'stop_loss_margin'] as const

/** Rules that move the protection along with the profit, and their parameters. */
export const DYNAMIC_RULE_PARAMS: Record<string, readonly ActionParam[]> = {
  trailing_take_profit: ['trail_start_ratio', 'trail_drawdown_ratio'],
  trailing_stop_margin: ['trail_start_ratio', 'trail_drawdown_ratio'],
  trailing_both: ['trail_start_ratio', 'trail_drawdown_ratio'],
  step_trailing: ['trail_step_ratio'],
  parabolic_trailing: ['trail_step_ratio', 'trail_drawdown_ratio'],
  break_even_stop: ['break_even_trigger_ratio', 'break_even_offset_ratio'],
  time_decay_protection: ['max_holding_seconds', 'break_even_offset_ratio'],
  atr_trailing: [],
  chandelier_stop: [],
}

/** For this rule, step and giveback are factors. For all others, they are shares of the margin. */
export const countsFactors = (rule = '') => parseDynamicRules(rule).includes('parabolic_trailing')
export const FACTOR_PARAMS: readonly string[] = ['trail_step_ratio', 'trail_drawdown_ratio']

const INTERVAL = 'protect_update_interval_seconds'
const DYNAMIC_PARAM_KEYS = unique([...Object.values(DYNAMIC_RULE_PARAMS).flat(), INTERVAL] as ActionParam[])

const isDynamicRule = (rule: string) => Object.hasOwn(DYNAMIC_RULE_PARAMS, rule)
const isKnownRule = (rule: string) =>
  isDynamicRule(rule) || (FIXED_EXIT_RULES as readonly string[]).includes(rule)
export const parseDynamicRules = (text = '') => text.split(',').filter(isDynamicRule)

/** The parameters of the chosen dynamic rules. */
export function dynamicParams(rules: readonly string[]): ActionParam[] {
  return rules.length ? unique([...rules.flatMap((rule) => DYNAMIC_RULE_PARAMS[rule] ?? []), INTERVAL]) : []
}

/** Reverse modes that open in the other direction once the position has certainly closed. */
export const OPENING_REVERSES: readonly string[] = [
  'immediate',
  'partial',
  'cooldown',
  'limited',
  'protection_first',
]

/** The parameters that the chosen modes need. */
export function modeParams({
  position_mode = '',
  reverse_mode = '',
  opposite_signal_action = '',
}: InstanceForm): ActionParam[] {
  const wanted: [ActionParam, boolean][] = [
    ['reverse_ratio', reverse_mode === 'partial' || opposite_signal_action === 'close_half'],
    ['reduce_first_ratio', opposite_signal_action === 'reduce_to_ratio'],
    ['reverse_intent_ttl_seconds', OPENING_REVERSES.includes(reverse_mode)],
    ['reverse_cooldown_seconds', reverse_mode === 'cooldown'],
    ['reverse_max_per_day', reverse_mode === 'limited'],
    ['max_lots', position_mode === 'lot_pooled'],
  ]
  return [
    ...wanted.filter(([, isWanted]) => isWanted).map(([key]) => key),
    ...(HEDGE_POSITION_MODES.includes(position_mode) ? HEDGE_PARAMS : []),
  ]
}

const HEDGE_PARAMS: readonly ActionParam[] = [
  'max_long_lots',
  'max_short_lots',
  'max_net_exposure_usdt',
  'max_gross_exposure_usdt',
  'leg_exposure_limit_usdt',
]
const OPENING_PARAMS: readonly ActionParam[] = ['entry_direction', 'opening_start', 'opening_end']
const REVERSE_PARAMS: readonly ActionParam[] = [
  'reverse_ratio',
  'reverse_intent_ttl_seconds',
  'reverse_cooldown_seconds',
  'reverse_max_per_day',
]

type Params = Record<string, unknown>

const groupOf = (actions: ServiceRecord, group: Group) => recordOf(actions[group])
const paramsOf = (actions: ServiceRecord, group: Group) => recordOf(groupOf(actions, group).params)
const rulesOf = (actions: ServiceRecord): string[] => {
  const { rules } = groupOf(actions, 'exit')
  return Array.isArray(rules) ? rules.map(textOf) : []
}

/** Undefined if the service names none, or one that the app doesn't know. */
export function readExitRules(actions: ServiceRecord): string[] | undefined {
  const rules = rulesOf(actions)
  return Array.isArray(groupOf(actions, 'exit').rules) && rules.every(isKnownRule) ? rules : undefined
}

/** Martingales may have none: then they close by their own rules alone. */
export const hasExits = (actions: ServiceRecord) =>
  FIXED_EXIT_RULES.some((rule) => readActionValue(actions, `${rule}_ratio`)) ||
  rulesOf(actions).some(isDynamicRule)

export function readActionValue(actions: ServiceRecord, key: ActionKey): string {
  if (key === 'position_mode') return textOf(groupOf(actions, 'position').mode)
  if (key === 'reverse_mode') return textOf(groupOf(actions, 'reverse').mode)
  if (key === 'opposite_signal_action') return textOf(actions[key])
  if (key === 'dynamic_protection_rule') return rulesOf(actions).filter(isDynamicRule).join(',') || 'none'
  const value = textOf(paramsOf(actions, ACTION_PARAMS[key])[key])
  if (key === 'entry_direction') return value || 'both'
  // An older place for the same share.
  if (key === 'reverse_ratio' && !value && textOf(actions.opposite_signal_action) === 'close_half')
    return textOf(paramsOf(actions, 'exit').close_ratio)
  return value
}

/**
 * The form's actions on top of a record's own. If the form leaves a mode, a take profit or a stop loss to the
 * strategy, the strategy's own stays with all its parameters.
 */
export function buildPositionActions(values: InstanceForm, own: ServiceRecord): ServiceRecord {
  const value = (key: string) => values[key]?.trim() ?? ''
  const position = { ...paramsOf(own, 'position') }
  const reverse = { ...paramsOf(own, 'reverse') }
  take(position, OPENING_PARAMS)
  if (value('position_mode')) take(position, ['max_lots', ...HEDGE_PARAMS])
  // The share that an opposite signal closes stands there, too.
  if (value('reverse_mode') || value('opposite_signal_action')) take(reverse, REVERSE_PARAMS)
  if (value('opposite_signal_action')) take(position, ['reduce_first_ratio'])

  return {
    ...own,
    ...buildExit(values, own),
    position: withMode('position', position),
    reverse: withMode('reverse', reverse),
    ...(value('opposite_signal_action') && { opposite_signal_action: value('opposite_signal_action') }),
  }

  function take(params: Params, keys: readonly ActionParam[]) {
    for (const key of keys) {
      if (value(key)) put(params, key, value(key))
      else delete params[key]
    }
  }

  function withMode(group: 'position' | 'reverse', params: Params) {
    const mode = value(`${group}_mode`)
    return { ...groupOf(own, group), ...(mode && { mode }), params }
  }
}

/** Leaves out what neither has: an empty list of rules would say that nothing may close a position. */
function buildExit(values: InstanceForm, own: ServiceRecord): ServiceRecord {
  const ownRules = rulesOf(own)
  const params = { ...paramsOf(own, 'exit') }
  const chosen = parseDynamicRules(values.dynamic_protection_rule)
  const active = dynamicParams(chosen)
  const isSame = chosen.join() === ownRules.filter(isDynamicRule).join()
  const others = ownRules.filter((rule) => !isDynamicRule(rule))

  if (!isSame)
    for (const key of DYNAMIC_PARAM_KEYS)
      // If a position closes after some time, that time is stored here too.
      if (!active.includes(key) && !(key === 'max_holding_seconds' && others.includes('time_stop')))
        delete params[key]
  for (const key of ['take_profit_margin_ratio', 'stop_loss_margin_ratio', ...active] as const) {
    const value = values[key]?.trim()
    if (value) put(params, key, value)
  }

  // A rule without its ratio protects nothing, and neither does a ratio without its rule.
  const isKept = isSame && ownRules.length > 0
  const before = isKept ? paramsOf(own, 'exit') : {}
  const fixed = FIXED_EXIT_RULES.filter((rule) => {
    const ratio = `${rule}_ratio`
    return others.includes(rule) || !isSameSetting(ratio, params[ratio], before[ratio])
  })
  const rules = unique([...fixed, ...(isKept ? ownRules : [...others, ...chosen])])
  return own.exit || rules.length ? { exit: { ...groupOf(own, 'exit'), rules, params } } : {}
}

const isCounted = (key: ActionParam) =>
  key.endsWith('_seconds') || key.endsWith('_lots') || key === 'reverse_max_per_day'

/**
 * Counts are sent as numbers, shares and amounts as they were typed. If the value is the same, the service's own form
 * stays.
 */
function put(params: Params, key: ActionParam, value: string) {
  if (!isSameSetting(key, value, params[key])) params[key] = isCounted(key) ? Number(value) : value
}

function unique<Item>(items: readonly Item[]): Item[] {
  return [...new Set(items)]
}
