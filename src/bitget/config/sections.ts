/*
 * Turns a form's current values, the underlying record and the two service catalogues into the
 * sections that the user sees, and a section into plain texts for comparison. `configSections` is
 * the entry: it collects fixed fields, choices from `actionField` and the parameters that the
 * chosen modes and rules need. Lists from the catalogues come first, and the app's own lists fill
 * in where a catalogue is null or offers none. Nothing is stored here, so the sections must be
 * built again after each change of a value. `readSection` identifies fields by their labels, not
 * by their keys.
 */
import { $tr } from '@/locale'
import { isAfterLiquidation, priceMove } from '@/strategy/settings/exits'
import type {
  ActionList,
  ConfigField,
  ConfigOption,
  InstanceConfigCatalogue,
  PositionActionsCatalogue,
} from './catalogues'
import { LAUNCH_KEYS, positionActionsOf } from './form'
import {
  countsFactors,
  dynamicParams,
  FACTOR_PARAMS,
  hasExits,
  HEDGE_POSITION_MODES,
  isPercentRatioField,
  modeParams,
  OPEN_HEDGE_POSITION_MODES,
  parseDynamicRules,
  readActionValue,
  type ActionParam,
} from './positionActions'
import { plainSetting, type InstanceForm, type ServiceRecord } from './record'
import type { SectionKey } from './rules'
import { SIZING_FIELDS } from './sizing'

export interface ConfigSection {
  /**
   * Mistakes name their section by this key too. `useConfigForm` drops a mistake if no section
   * with its key is shown.
   */
  key: SectionKey
  /** The step's title, in one or two words. */
  title: string
  note?: string
  fields: ConfigField[]
}

export interface ConfigContext {
  /** The instance, or the strategy's defaults. The form lies on top of this. */
  record: ServiceRecord
  /**
   * In a launch, an empty setting means that the strategy's own value applies. That is why
   * launches get an extra empty choice and other notes.
   */
  isLaunch: boolean
  /** It may leave the exits to its own rules. */
  isMartingale?: boolean
  /**
   * Null until the catalogue is there, or if it can't be had. The form must work without it.
   */
  config: InstanceConfigCatalogue | null
  actions: PositionActionsCatalogue | null
}

/**
 * The settings that a form shows for its current values, in three steps. Coin, timeframe and size aren't among them,
 * because they have rows of their own. The limit for the daily loss is one field, `daily_loss_limit_usdt`, and so are
 * the opening hours, `opening_start`.
 */
export function configSections(values: InstanceForm, context: ConfigContext): ConfigSection[] {
  const { record, isLaunch, isMartingale, actions } = context
  // This goes by the record and not by the form. Otherwise the section would vanish while the user
  // empties its fields, and he couldn't fill them in again.
  const isProtected = !isMartingale || hasExits(positionActionsOf(record))
  const choice = (key: ActionList) => actionField(key, values, context)
  // The parameters of the position mode belong to the execution section. The call for the actions
  // section therefore blanks that mode, or the same fields would appear in both.
  const needed = (params: readonly ActionParam[]) => params.map((key) => paramField(key, values))
  // The reverse mode only matters if an opposite signal closes and reverses. An action left empty
  // counts as well, since the strategy may do just that.
  const turnsBySignal =
    !values.opposite_signal_action || values.opposite_signal_action === 'close_and_reverse'
  const sections: ConfigSection[] = [
    {
      key: 'execution',
      title: 'mine_index_pages_bitgetFormStepExecution',
      fields: [
        ...executionFields(context, isProtected),
        choice('position_mode'),
        ...needed(modeParams({ position_mode: values.position_mode ?? '' })),
        ...(actions?.hasOpeningPolicy ? OPENING_FIELDS : []),
      ],
    },
    {
      key: 'protection',
      title: 'mine_index_pages_bitgetFormStepProtection',
      note: isLaunch
        ? 'mine_index_pages_bitgetLaunchProtectionNote'
        : 'mine_index_pages_bitgetProtectionOnMargin',
      fields: [
        ...protectionFields(context),
        ...dynamicField(context, values),
        ...needed(dynamicParams(parseDynamicRules(values.dynamic_protection_rule))),
      ],
    },
    {
      key: 'actions',
      title: 'mine_index_pages_bitgetFormStepActions',
      note: isLaunch
        ? 'mine_index_pages_bitgetLaunchActionsNote'
        : 'mine_index_pages_bitgetFormActionsPending',
      fields: [
        choice('opposite_signal_action'),
        ...(turnsBySignal
          ? [{ ...choice('reverse_mode'), note: partialReverseNote(values, choice('position_mode')) }]
          : []),
        ...needed(modeParams({ ...values, position_mode: '' })),
      ],
    },
  ]
  // Only a martingale without exits of its own loses a section here. The other two are there for
  // any strategy.
  return sections.filter(({ key }) => isProtected || key !== 'protection')
}

const COIN = 'strategy_backtest_pages_text3'
const PERIOD = 'strategy_backtest_pages_text5'
/** Fields with two settings. */
const SECOND_KEYS: Record<string, string> = {
  daily_loss_limit_usdt: 'daily_loss_limit_ratio',
  opening_start: 'opening_end',
}

/** What a section says, by the names of its fields, to compare it with what the user has seen. */
export function readSection({ key, fields }: ConfigSection, values: InstanceForm): Map<string, string> {
  // An empty second key leaves just a space at the end, which `trim` removes. So a field with one
  // setting reads the same as that setting alone.
  const value = (...keys: string[]) =>
    keys
      .map((name) => plainSetting(name, values[name]))
      .join(' ')
      .trim()
  // `daily_loss_limit_usdt` also reads the ratio, and `opening_start` the end. A change of either
  // part thus shows under the one label that the user knows. Labels must differ between fields,
  // because a later entry in the map replaces an earlier one of the same name.
  const own = fields.map((field) => [field.label, value(field.key, SECOND_KEYS[field.key] ?? '')] as const)
  if (key !== 'execution') return new Map(own)
  // The mode is part of the text: a size of 5 in coins and one of 5 in USDT must not look the
  // same.
  const size = value('sizing_mode', ...SIZING_FIELDS)
  return new Map([
    [COIN, value('symbol')],
    [PERIOD, value('timeframe')],
    ['mine_index_pages_bitgetStrategySize', size],
    ...own,
  ])
}

/** Why the position mode, which is in another section, can't be chosen freely, and what it is now. */
function partialReverseNote({ reverse_mode, position_mode }: InstanceForm, { options }: ConfigField) {
  // These options are already reduced to the modes that allow a partial reverse. If the current
  // mode isn't among them, there is no label and hence no note.
  const mode = options?.find(({ value }) => value === position_mode)?.label
  if (reverse_mode !== 'partial' || !mode) return undefined
  // The label is a text key itself, so it is translated before it goes into the sentence.
  return $tr('mine_index_pages_bitgetFormPartialRestricted', { mode: $tr(mode) })
}

// Execution

const EXECUTION_FIELDS: ConfigField[] = [
  {
    key: 'leverage',
    label: 'mine_index_pages_bitgetDetailLeverage',
    unit: 'x',
    note: 'mine_index_pages_bitgetFormLeverageNote',
  },
  {
    key: 'max_notional_per_order',
    label: 'mine_index_pages_bitgetStrategyMaxNotional',
    unit: 'USDT',
    note: 'mine_index_pages_bitgetFormLimitOptional',
  },
  {
    key: 'max_total_exposure',
    label: 'mine_index_pages_bitgetStrategyMaxExposure',
    unit: 'USDT',
    note: 'mine_index_pages_bitgetFormLimitOptional',
  },
  {
    key: 'max_opening_orders',
    label: 'mine_index_pages_bitgetStrategyMaxOrders',
    note: 'mine_index_pages_bitgetFormMaxOrdersNote',
  },
  {
    key: 'daily_loss_limit_usdt',
    label: 'mine_index_pages_bitgetInstanceDailyLossUsdt',
  },
  {
    key: 'note',
    label: 'mine_index_pages_bitgetStrategyNote',
  },
].map((field) => ({ ...field, advanced: field.key !== 'leverage' }))

/** If these are empty in a launch, the strategy's own limit applies, if it has one. */
const REGISTERED = ['max_notional_per_order', 'max_total_exposure', 'max_opening_orders']

function executionFields({ config, isLaunch }: ConfigContext, isProtected: boolean): ConfigField[] {
  // An empty list counts like a missing catalogue, or the form would have no execution fields at
  // all.
  const fields = config?.fields.length ? config.fields : EXECUTION_FIELDS
  // The ratio has no row because `daily_loss_limit_usdt` stands for both limits. A launch shows
  // only the fields in `LAUNCH_KEYS`, even if the catalogue names more.
  return fields
    .filter(({ key }) => key !== 'daily_loss_limit_ratio' && (!isLaunch || LAUNCH_KEYS.includes(key)))
    .map((field) => {
      if (isLaunch && REGISTERED.includes(field.key)) return { ...field, note: 'bg_form_registered_limit' }
      if (field.key !== 'leverage') return field
      // Left empty, it would be the strategy's own leverage, which users can't see here.
      if (!isLaunch) return { ...field, note: undefined }
      // Without a protection section, the field keeps the note it came with.
      return isProtected ? { ...field, note: 'bg_launch_leverage_note' } : field
    })
}

/**
 * `opening_end` has no entry because `opening_start` stands for both ends. These fields appear
 * only if the catalogue reports an opening policy.
 */
const OPENING_FIELDS: ConfigField[] = [
  {
    key: 'entry_direction',
    label: 'bg_form_entry_direction',
    note: 'bg_form_entry_direction_note',
    options: [
      { value: 'both', label: 'bg_form_entry_both' },
      { value: 'long_only', label: 'bg_form_entry_long' },
      { value: 'short_only', label: 'bg_form_entry_short' },
    ],
  },
  { key: 'opening_start', label: 'bg_form_opening_hours', note: 'bg_form_opening_hours_note' },
]

// Protection

const RATIO_FIELDS: ConfigField[] = [
  { key: 'take_profit_margin_ratio', label: 'mine_index_pages_bitgetTakeProfitRatio' },
  { key: 'stop_loss_margin_ratio', label: 'mine_index_pages_bitgetStopLossRatio' },
]

/**
 * The ratio is a share of the margin and goes in times 100: '0.5' becomes 50. An empty ratio
 * counts as 0.
 */
export const priceShare = (ratio: string, leverage: string) => priceMove(100 * Number(ratio), leverage)

/** Whether this is a stop loss that comes only after the liquidation. */
export const isStopTooLate = (key: string, ratio: string, leverage: string) =>
  key === 'stop_loss_margin_ratio' && isAfterLiquidation(100 * Number(ratio), leverage)

const protectionFields = ({ config }: ConfigContext): ConfigField[] =>
  (config?.exitFields.length ? config.exitFields : RATIO_FIELDS).map((field) => ({
    ...field,
    unit: 'ratio',
    // The section explains shares of the margin only once.
    note: undefined,
  }))

/**
 * Returns a list of one field or none, so that the caller can spread it.
 */
function dynamicField(
  { actions }: ConfigContext,
  { dynamic_protection_rule: rule = 'none' }: InstanceForm,
): ConfigField[] {
  const offered = actions?.dynamicRules ?? []
  // A rule that is already set keeps the field visible even if the service offers none. The user
  // can then still switch it off.
  if (!offered.length && rule === 'none') return []
  const options = [{ value: 'none', label: 'bg_form_dynamic_off' }, ...offered]
  // Several rules at once can be kept, but not chosen here.
  const isKnown = options.some(({ value }) => value === rule)
  const kept = { value: rule, label: 'bg_form_dynamic_kept', notes: ['bg_form_dynamic_kept_note'] }
  // A rule outside the options is put first, so that the field can show what is set.
  return [
    {
      key: 'dynamic_protection_rule',
      label: 'bg_form_dynamic',
      note: 'bg_form_dynamic_note',
      options: isKnown ? options : [{ ...kept, unavailable: 'bg_form_current_only' }, ...options],
    },
  ]
}

// Position actions

const MODES: Record<ActionList, { label: string; options: ConfigOption[] }> = {
  position_mode: {
    label: 'mine_index_pages_bitgetStrategyPositionMode',
    options: [
      { value: 'one_way', label: 'mine_index_pages_bitgetModeOneWay' },
      { value: 'lot_pooled', label: 'mine_index_pages_bitgetModeLotPooled' },
      { value: 'hedge_independent', label: 'mine_index_pages_bitgetModeHedgeIndependent' },
      { value: 'hedge_limited', label: 'mine_index_pages_bitgetModeHedgeLimited' },
      { value: 'hedge_then_net', label: 'mine_index_pages_bitgetModeHedgeThenNet' },
    ],
  },
  reverse_mode: {
    label: 'mine_index_pages_bitgetInstanceReverseMode',
    options: [
      { value: 'none', label: 'mine_index_pages_bitgetModeNone' },
      { value: 'immediate', label: 'mine_index_pages_bitgetModeImmediate' },
      { value: 'close_only', label: 'mine_index_pages_bitgetModeCloseOnly' },
      { value: 'partial', label: 'mine_index_pages_bitgetModePartial' },
    ],
  },
  opposite_signal_action: {
    label: 'mine_index_pages_bitgetInstanceOppositeAction',
    options: [
      { value: 'ignore', label: 'mine_index_pages_bitgetModeIgnore', notes: ['bg_form_ignore_note'] },
      { value: 'close_all', label: 'mine_index_pages_bitgetModeCloseAll', notes: ['bg_form_close_all_note'] },
      {
        value: 'reduce_to_ratio',
        label: 'mine_index_pages_bitgetModeReduceToRatio',
        notes: ['bg_form_reduce_note'],
      },
      {
        value: 'close_and_reverse',
        label: 'mine_index_pages_bitgetModeCloseAndReverse',
        notes: ['bg_form_close_and_reverse_note'],
      },
    ],
  },
}

const DEFAULT = 'mine_index_pages_bitgetLaunchParamDefault'

/**
 * Builds the choice for one of the three modes. `current` is what the form says, `own` what the
 * record says. Options that conflict with other settings stay visible with a reason, except
 * position modes that rule out a partial reverse: those are left out.
 */
function actionField(key: ActionList, values: InstanceForm, context: ConfigContext): ConfigField {
  const { record, isLaunch, actions } = context
  const current = values[key] ?? ''
  const own = readActionValue(positionActionsOf(record), key)
  const { label, options: ours } = MODES[key]
  const offered = actions?.options[key] ?? ours
  // The service's label wins over the app's. `open_hedge`, for example, isn't in the app's list,
  // so without any label from the catalogue its raw value is shown.
  const named = (value: string) =>
    [...offered, ...ours].find((option) => option.value === value)?.label ??
    (actions?.labels[key][value] || value)
  // A value that the service no longer offers still needs an option. The record's value is looked
  // at before the form's.
  const kept = [own, current].find((value) => value && !offered.some((option) => option.value === value))
  const all: ConfigOption[] = [
    ...(isLaunch ? [{ value: '', label: DEFAULT, notes: own ? [named(own)] : [] }] : []),
    ...(kept ? [{ value: kept, label: named(kept), unavailable: 'bg_form_current_only' }] : []),
    ...offered,
  ]
  // If this is left to the strategy, its own position mode counts.
  const position_mode = values.position_mode || readActionValue(positionActionsOf(record), 'position_mode')
  // Only the reasons are judged by this. The form itself keeps its empty position mode.
  const inForce = { ...values, position_mode }
  const reasonFor = key === 'position_mode' ? noPositionMode : key === 'reverse_mode' ? noReverse : noAction
  return {
    key,
    label,
    options: all
      .filter(({ value }) => key !== 'position_mode' || canReversePart(value || own, values, actions))
      .map((option) => {
        // The empty option is judged by the value it stands for. The current option never gets a
        // reason, not even a kept one, as it is what the form already holds.
        const reason = option.unavailable ?? reasonFor(option.value || own, inForce, actions)
        return reason && option.value !== current
          ? { ...option, unavailable: reason }
          : { ...option, unavailable: undefined }
      }),
  }
}

/**
 * Any mode will do unless the reverse is partial. An empty `partialModes` is taken at its word and
 * allows none; only a missing one falls back to the hedge modes.
 */
const canReversePart = (mode: string, values: InstanceForm, actions: PositionActionsCatalogue | null) =>
  values.reverse_mode !== 'partial' || (actions?.partialModes ?? HEDGE_POSITION_MODES).includes(mode)

/**
 * One conflict seen from three fields: `open_hedge` needs a suitable position mode and no reverse.
 * Each check below returns this text, or an empty one if nothing is in the way.
 */
const NO_OPEN_HEDGE = 'bg_form_open_hedge_needs'

function noPositionMode(
  mode: string,
  values: InstanceForm,
  actions: PositionActionsCatalogue | null,
): string {
  // The service's own explanation comes first, since no other setting in the form can lift that
  // restriction.
  if (actions?.noHedge && HEDGE_POSITION_MODES.includes(mode)) return actions.noHedge
  const isFree = values.opposite_signal_action !== 'open_hedge' || OPEN_HEDGE_POSITION_MODES.includes(mode)
  return isFree ? '' : NO_OPEN_HEDGE
}

const noReverse = (mode: string, values: InstanceForm) =>
  values.opposite_signal_action === 'open_hedge' && mode && mode !== 'none' ? NO_OPEN_HEDGE : ''

function noAction(action: string, { position_mode = '', reverse_mode = '' }: InstanceForm): string {
  if (action !== 'open_hedge') return ''
  // With `open_hedge` and a reverse mode of 'immediate', this is true and the action is refused
  // whatever the position mode. Both '' and 'none' leave it to the position mode.
  const turns = reverse_mode !== '' && reverse_mode !== 'none'
  return turns || !OPEN_HEDGE_POSITION_MODES.includes(position_mode) ? NO_OPEN_HEDGE : ''
}

// Parameters of modes and rules

export function paramField(key: ActionParam, { dynamic_protection_rule: rule }: InstanceForm): ConfigField {
  // Some rules count the same parameters as factors. Label and note change then, but the key under
  // which the value is saved doesn't.
  const isFactor = countsFactors(rule) && FACTOR_PARAMS.includes(key)
  const name = `bg_param_${key}${isFactor ? '_factor' : ''}`
  return {
    key,
    label: name,
    unit: isPercentRatioField(key) ? 'ratio' : key.endsWith('_usdt') ? 'USDT' : undefined,
    note: NOTED_PARAMS.includes(key)
      ? isFactor
        ? 'bg_param_factor_note'
        : `bg_param_${key}_note`
      : undefined,
  }
}

/**
 * Each name added here needs a text of its own: `reverse_ratio` leads to
 * `bg_param_reverse_ratio_note`. Parameters counted as factors share one note instead.
 */
const NOTED_PARAMS: string[] = [
  'trail_start_ratio',
  'trail_drawdown_ratio',
  'trail_step_ratio',
  'break_even_trigger_ratio',
  'break_even_offset_ratio',
  'max_holding_seconds',
  'protect_update_interval_seconds',
  'reverse_ratio',
  'reduce_first_ratio',
  'reverse_intent_ttl_seconds',
]
