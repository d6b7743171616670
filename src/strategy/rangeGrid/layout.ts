/*
 * Turns a profile into the list of its editable fields. layOut goes through the account and each
 * coin, groupFields sorts the settings found there into named groups, and fieldAt gives each one
 * its form key, its path and its kind. A field exists only if the profile has the setting, except
 * in the optional parts, whose fields are listed even when absent so that they can be filled in.
 * The path lets the form read and write the value, and the kind decides how its text is converted.
 */
import { isPlainObject } from '@/api/reply'

/** A range grid as the service stores it: a budget that its coins share, and the settings for each coin. */
export interface RangeGridProfile {
  account: Record<string, unknown>
  symbols: Record<string, Record<string, unknown>>
}

export type FieldKind =
  'amount' | 'whole' | 'list' | 'yesNo' | 'method' | 'percent' | 'percents' | 'specification'

export interface GridField {
  /** Its name in the form. */
  key: string
  /** The path to it in the profile. */
  place: readonly string[]
  name: string
  kind: FieldKind
}

/** Fields that belong together. */
export interface GridGroup {
  /**
   * Not unique within a coin: its own settings and its rules can both have an "other" group. The
   * names in OPTIONAL_PARTS are reserved, because fromEditor writes a group so named as a whole.
   */
  key: string
  fields: GridField[]
}

interface GridLayout {
  account: GridField[]
  coins: { symbol: string; groups: GridGroup[] }[]
}

const ACCOUNT_FIELDS = ['margin_limit', 'gross_limit', 'net_limit', 'daily_loss_limit', 'min_available']

const SYMBOL_GROUPS = {
  money: ['entry_notional', 'leverage', 'fee_rate'],
  batches: ['add_notionals', 'rescue_notionals', 'reduce_fractions'],
}

const RULE_GROUPS = {
  window: ['bar_ms', 'hard_bars', 'active_bars', 'active_weight'],
  reach: [
    'reach_method',
    'reach_rank',
    'reach_high_quantile',
    'reach_low_quantile',
    'entry_inset',
    'exit_inset',
    'buffer_atr',
  ],
  touch: ['min_touch_clusters', 'touch_gap_bars', 'touch_band_atr', 'confirmation_bars', 'stability_bars'],
  budget: [
    'net_target',
    'max_cycle_loss',
    'max_cycle_notional',
    'max_adds',
    'max_rescue_adds',
    'max_hold_ms',
    'max_rescue_ms',
  ],
  grid: ['grid_distances', 'recovery_rebound_atr', 'enable_recovery_add', 'recovery_notional_limit'],
  trend: ['trend_window', 'trend_enter', 'trend_exit'],
}

/** Parts that a coin may lack. In that case, all their fields are empty. */
export const OPTIONAL_PARTS = {
  sizing: ['entry_pct', 'add_pcts', 'net_target_pct', 'max_cycle_loss_pct', 'max_cycle_notional_pct'],
  instrument: ['price_step', 'quantity_step', 'min_quantity', 'min_notional', 'contract_size'],
}

const WHOLE = new Set([
  'leverage',
  'hard_bars',
  'active_bars',
  'bar_ms',
  'reach_rank',
  'max_adds',
  'max_rescue_adds',
  'max_hold_ms',
  'max_rescue_ms',
  'min_touch_clusters',
  'touch_gap_bars',
  'confirmation_bars',
  'stability_bars',
  'trend_window',
])
const LISTS = new Set(['add_notionals', 'rescue_notionals', 'reduce_fractions', 'grid_distances'])

/** Everything that can be set in a profile, in the order in which it shows. Unknown fields come last. */
export function layOut({ account, symbols }: RangeGridProfile): GridLayout {
  return {
    account: groupFields(['account'], account, { account: ACCOUNT_FIELDS }).flatMap(({ fields }) => fields),
    coins: Object.entries(symbols).map(([symbol, settings]) => {
      const place = ['symbols', symbol]
      // A coin without rules gets no rule groups, as groupFields drops empty ones.
      const rules = isPlainObject(settings.rules) ? settings.rules : {}
      return {
        symbol,
        groups: [
          ...groupFields(place, settings, SYMBOL_GROUPS),
          ...groupFields([...place, 'rules'], rules, RULE_GROUPS),
          ...Object.entries(OPTIONAL_PARTS).map(([part, names]) => ({
            key: part,
            fields: names.map((name) => fieldAt([...place, part], name)),
          })),
        ],
      }
    }),
  }
}

function groupFields(
  place: readonly string[],
  settings: Record<string, unknown>,
  groups: Record<string, readonly string[]>,
): GridGroup[] {
  // Arrays are objects too, so without the exception for LISTS the lists would be dropped as
  // nested. A null is not nested and stays as an empty field.
  const shown = Object.keys(settings).filter((name) => LISTS.has(name) || !isNested(settings[name]))
  const grouped = new Set(Object.values(groups).flat())
  // A setting that no group names still gets a field, so a new one from the service can be edited.
  const others = shown.filter((name) => !grouped.has(name))
  return Object.entries({ ...groups, other: others })
    .map(([key, names]) => ({
      key,
      fields: names
        .filter((name) => shown.includes(name))
        .map((name) => fieldAt(place, name, settings[name])),
    }))
    .filter(({ fields }) => fields.length)
}

/** Nested records go back as they came. */
const isNested = (value: unknown) => typeof value === 'object' && value !== null

/**
 * The form key is the path joined by dots, such as symbols.BTCUSDT.rules.trend_exit.
 */
const fieldAt = (place: readonly string[], name: string, value?: unknown): GridField => ({
  key: [...place, name].join('.'),
  place: [...place, name],
  name,
  kind: kindOf(name, value),
})

/**
 * The value matters only for booleans, and the optional parts pass none, so their kinds follow
 * from the name alone. A name in none of the sets becomes an amount, which is kept as text.
 */
function kindOf(name: string, value: unknown): FieldKind {
  if (typeof value === 'boolean') return 'yesNo'
  if (name === 'reach_method') return 'method'
  if (OPTIONAL_PARTS.instrument.includes(name)) return 'specification'
  if (OPTIONAL_PARTS.sizing.includes(name)) return name === 'add_pcts' ? 'percents' : 'percent'
  return LISTS.has(name) ? 'list' : WHOLE.has(name) ? 'whole' : 'amount'
}
