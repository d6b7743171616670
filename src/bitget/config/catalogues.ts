import { sharedAnswer } from '@/session/sharedAnswer'
import { bitgetApi } from '@/api/bitget'
import { fieldsOf, type Fields } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { $tr } from '@/locale'
import { normalizePositionActions, positionActionMode, UNSUPPORTED_ACTION_STATES } from '../account'
import { DYNAMIC_RULE_PARAMS, HEDGE_POSITION_MODES } from './positionActions'
import { isSizingMode, type SizingMode } from './sizing'

/*
 * The service's lists of possible settings, with their names. The forms work without them, with the app's own lists.
 * Each catalogue is null if the service has none.
 */

/** One setting. Without options, the user types its value. Texts may be keys. */
export interface ConfigField {
  key: string
  label: string
  options?: readonly ConfigOption[]
  /** "x", "USDT", "base_coin" or "ratio". */
  unit?: string
  note?: string
  /** Folded at first. */
  advanced?: boolean
}

export interface ConfigOption {
  value: string
  label: string
  /** The effect of choosing it, line by line. */
  notes?: readonly string[]
  /** Why it can't be chosen now. */
  unavailable?: string
}

export interface InstanceConfigCatalogue {
  fields: ConfigField[]
  exitFields: ConfigField[]
  /** The ways to size an order, as far as the app knows them. */
  sizingModes: SizingMode[]
  /** The service's names for them. */
  sizingLabels: Partial<Record<SizingMode, string>>
  /** The account's equity at the start of the day. A limit for the day's loss is a share of it. */
  dayStartEquity: number | null
}

export type ActionList = 'position_mode' | 'reverse_mode' | 'opposite_signal_action'

export interface PositionActionsCatalogue {
  /** A list is missing if the service has none. Then the app's own list applies. */
  options: Partial<Record<ActionList, ConfigOption[]>>
  /** The names of all modes, including those that can no longer be chosen. */
  labels: Record<ActionList | 'add_mode', Record<string, string>>
  dynamicRules: ConfigOption[]
  /** Whether users can choose the direction and the hours for opening positions. */
  hasOpeningPolicy: boolean
  partialModes: readonly string[]
  /** "" if both sides may be open at the same time. */
  noHedge: string
}

const FRESH_MS = 600_000

export const instanceConfigCatalogue = sharedAnswer(
  async () => readInstanceConfig(unwrapData(await bitgetApi.getInstanceConfigCatalog())),
  { fresh: FRESH_MS },
)
export const positionActionsCatalogue = sharedAnswer(
  async () => readPositionActions(unwrapData(await bitgetApi.getInstancePositionActionsCatalog())),
  { fresh: FRESH_MS },
)

/** Markdown doesn't work in a small line of text. */
export const stripMarkdown = (text: string) =>
  text.replace(/(\*\*|~~|`)(.+?)\1/gs, '$2').replace(/\*([^*\n]+)\*/g, '$1')

const line = (field: Fields, name: string) => stripMarkdown(field.line(name)).trim()

/** Settings that have their place elsewhere, or that nobody can set. */
const NO_FIELDS = [
  'leverage_limits',
  'sizing_mode',
  'sizing_percent',
  'fixed_qty',
  'fixed_margin_usdt',
  'fixed_notional_usdt',
  'instance_id',
  'user_id',
  'credential_id',
  'venue',
  'bg_strategy_id',
  'strategy',
  'symbol',
  'timeframe',
  'status',
  'runner_ref',
  'flatten_state',
  'flatten_result',
  'flatten_requested_at_ms',
  'created_at_ms',
  'updated_at_ms',
  'position_actions',
]
const ADVANCED = [
  'max_notional_per_order',
  'max_total_exposure',
  'max_opening_orders',
  'daily_loss_limit_usdt',
  'daily_loss_limit_ratio',
  'note',
]

function readField(row: unknown): ConfigField {
  const field = fieldsOf(row)
  const key = field.line('key')
  const means = line(field, 'null_means')
  const notes = [line(field, 'description'), means && $tr('mine_index_pages_bitgetFormNullMeans', { means })]
  return {
    key,
    label: line(field, 'label') || key,
    unit: field.line('unit'),
    note: notes.filter(Boolean).join('\n'),
    advanced:
      field.value('advanced') === true || field.value('default_hidden') === true || ADVANCED.includes(key),
  }
}

function readInstanceConfig(data: unknown): InstanceConfigCatalogue | null {
  const field = fieldsOf(data)
  const fields = (name: string) =>
    field
      .list(name)
      .map(readField)
      .filter(({ key }) => key && !NO_FIELDS.includes(key))
  const modes = field
    .list('sizing_modes')
    .map((row) => fieldsOf(row))
    .filter((mode) => mode.line('mode') && mode.line('field'))
  const catalogue: InstanceConfigCatalogue = {
    fields: fields('instance_fields'),
    exitFields: fields('exit_fields'),
    sizingModes: [...new Set(modes.map((mode) => mode.line('mode')).filter(isSizingMode))],
    sizingLabels: Object.fromEntries(modes.map((mode) => [mode.line('mode'), line(mode, 'label')])),
    dayStartEquity: fieldsOf(field.record('equity_bases')).number('day_start_equity_usdt'),
  }
  return catalogue.fields.length || catalogue.exitFields.length || modes.length ? catalogue : null
}

const STATE_TEXTS: Record<string, string> = {
  equivalent: 'mine_index_pages_bitgetFormStateEquivalent',
  partial: 'mine_index_pages_bitgetFormStatePartial',
}

function readPositionActions(data: unknown): PositionActionsCatalogue | null {
  const field = fieldsOf(data)
  const rows = {
    position_mode: fieldsOf(field.record('position')).list('mode_options'),
    reverse_mode: fieldsOf(field.record('reverse')).list('mode_options'),
    opposite_signal_action: field.list('opposite_signal_action_options'),
    add_mode: fieldsOf(field.record('add')).list('mode_options'),
  }
  const options = Object.entries(rows)
    .filter(([name]) => name !== 'add_mode')
    .map(([name, list]) => [name, readOptions(list)] as const)
  const hedge = fieldsOf(field.record('hedge'))
  const partialModes = fieldsOf(field.record('partial_reverse')).list('requires_position_mode').map(String)
  const hasLists = options.some(([, list]) => list)
  if (!hasLists) return null
  return {
    options: Object.fromEntries(options),
    labels: Object.fromEntries(
      Object.entries(rows).map(([name, list]) => [
        name,
        Object.fromEntries(list.map((row) => [positionActionMode(row), line(fieldsOf(row), 'label')])),
      ]),
    ) as PositionActionsCatalogue['labels'],
    dynamicRules: fieldsOf(field.record('exit')).list('rule_options').flatMap(readRule),
    hasOpeningPolicy: fieldsOf(field.record('opening_policy')).value('available') === true,
    partialModes: partialModes.length ? partialModes : HEDGE_POSITION_MODES,
    noHedge: hedge.value('available') === false ? hedge.line('unavailable_reason') || 'bg_form_no_hedge' : '',
  }
}

/** Undefined if the list is missing or broken. */
function readOptions(rows: unknown[]): ConfigOption[] | undefined {
  const actions = normalizePositionActions(rows)
  if (!actions.length) return undefined
  return actions
    .filter(
      (action) =>
        !UNSUPPORTED_ACTION_STATES.includes(action.state.toLowerCase()) &&
        action.legacy !== true &&
        positionActionMode(action) !== 'on_stop_loss_only',
    )
    .map((action) => {
      const field = fieldsOf(action)
      const notes = [
        STATE_TEXTS[action.state.toLowerCase()],
        line(field, 'description'),
        ...action.warnings.map(stripMarkdown),
        action.ratio_required === true && 'mine_index_pages_bitgetFormRequiresRatio',
        field.line('backtest').toLowerCase() === 'unsupported' &&
          'mine_index_pages_bitgetFormBacktestUnsupported',
      ]
      return {
        value: positionActionMode(action),
        label: stripMarkdown(action.label),
        notes: notes.filter((note) => typeof note === 'string' && note !== '') as string[],
      }
    })
}

/** Empty unless the rule can be chosen and the app knows its parameters. */
function readRule(row: unknown): ConfigOption[] {
  const field = fieldsOf(row)
  const value = field.line('rule')
  if (field.value('selectable') !== true || !DYNAMIC_RULE_PARAMS[value]?.length) return []
  const notes = [line(field, 'description'), 'mine_index_pages_bitgetFormBacktestUnsupported'].filter(Boolean)
  return [{ value, label: line(field, 'label') || value, notes }]
}
