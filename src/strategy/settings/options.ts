import { readJson } from '@/api/fields'
import { hasValue } from '@/api/reply'

/**
 * A possible value of a setting: the service's word, which the form holds, and the text for the user. Earlier versions
 * stored texts instead of codes. `words` finds the code for these: all words of one list must occur.
 */
interface Option<Value = string> {
  value: Value
  label: string
  words?: readonly (readonly string[])[]
}

declare const unlisted: unique symbol
/**
 * One of the service's words that isn't among the options. Only the readers create these, and they go back as they
 * came.
 */
export type Unlisted = string & { readonly [unlisted]: true }

export const NOT_CHOSEN = '' as Unlisted

type ValueOf<Options extends readonly Option[]> = Options[number]['value'] | Unlisted

export const PERIODS = ['1m', '5m', '15m', '1h', '4h'] as const

export const DIRECTIONS = [
  {
    value: 'both',
    label: 'strategy_detail_pages_text112',
    words: [['both'], ['双'], ['long', 'short'], ['多', '空']],
  },
  { value: 'long', label: 'strategy_detail_pages_text113', words: [['long'], ['多']] },
  { value: 'short', label: 'strategy_detail_pages_text114', words: [['short'], ['空']] },
] as const satisfies Option[]
export type Direction = ValueOf<typeof DIRECTIONS>

export const TRADE_MODES = [
  {
    value: 'cross_separated',
    label: 'strategy_trade_mode_cross_separated',
    words: [
      ['cross', 'separated'],
      ['全仓', '分仓'],
    ],
  },
  {
    value: 'isolated_separated',
    label: 'strategy_trade_mode_isolated_separated',
    words: [
      ['isolated', 'separated'],
      ['逐仓', '分仓'],
    ],
  },
  {
    value: 'cross_combined',
    label: 'strategy_trade_mode_cross_combined',
    words: [
      ['cross', 'combined'],
      ['全仓', '合仓'],
    ],
  },
  {
    value: 'isolated_combined',
    label: 'strategy_trade_mode_isolated_combined',
    words: [
      ['isolated', 'combined'],
      ['逐仓', '合仓'],
    ],
  },
] as const satisfies Option[]
export type TradeMode = ValueOf<typeof TRADE_MODES>

/** Some strategies name only their margin. */
const MARGINS: readonly Option[] = [
  { value: 'cross', label: 'strategy_margin_cross' },
  { value: 'isolated', label: 'strategy_margin_isolated' },
]
export const tradeModeLabel = (mode = '') => labelOf([...TRADE_MODES, ...MARGINS], mode)
/** With cross margin, more is at stake than an order puts in; "" with isolated margin. */
export const crossNote = (mode = '') => (mode.startsWith('cross') ? 'strategy_cross_margin_note' : '')

/** What happens to open positions. The first one is the service's default. */
export const EXIT_MODES = [
  {
    value: 'exchange_tpsl',
    label: 'strategy_exit_mode_tpsl_title_edit',
    tag: 'strategy_exit_mode_tag_simple',
    about: [
      'strategy_exit_mode_tpsl_desc_edit',
      'strategy_exit_mode_tpsl_advantage_edit',
      'strategy_exit_mode_tpsl_suitable_edit',
    ],
  },
  {
    value: 'signal_close',
    label: 'strategy_exit_mode_close_title_edit',
    tag: 'strategy_exit_mode_tag_balanced',
    about: [
      'strategy_exit_mode_close_desc_edit',
      'strategy_exit_mode_close_advantage_edit',
      'strategy_exit_mode_close_suitable_edit',
    ],
  },
  {
    value: 'signal_reverse',
    label: 'strategy_exit_mode_reverse_title_edit',
    tag: 'strategy_exit_mode_tag_aggressive',
    about: [
      'strategy_exit_mode_reverse_desc_edit',
      'strategy_exit_mode_reverse_advantage_edit',
      'strategy_exit_mode_reverse_suitable_edit',
    ],
  },
  {
    value: 'signal_reverse_delayed',
    label: 'strategy_exit_mode_reverse_delayed_title_edit',
    tag: 'strategy_exit_mode_tag_debounce',
    about: [
      'strategy_exit_mode_reverse_delayed_desc_edit',
      'strategy_exit_mode_reverse_delayed_advantage_edit',
      'strategy_exit_mode_reverse_delayed_suitable_edit',
    ],
  },
] as const satisfies (Option & { tag: string; about: readonly string[] })[]
export type ExitMode = ValueOf<typeof EXIT_MODES>

export const EVERY_DAY = '[1,2,3,4,5,6,7]'

/**
 * The service stores the days as the text of a list that starts with Monday. `days` is their name, to go with the
 * hours.
 */
export const RUN_DAYS = [
  {
    value: EVERY_DAY,
    days: 'strategy_run_days_all',
    label: 'strategy_index_pages_text141',
    words: [['全周'], ['all week'], ['full week']],
  },
  {
    value: '[1,2,3,4,5]',
    days: 'strategy_run_days_workdays',
    label: 'strategy_index_pages_text142',
    words: [['工作日'], ['scheduled', 'weekdays']],
  },
  {
    value: '[1]',
    days: 'strategy_run_days_monday',
    label: 'strategy_index_pages_text140',
    words: [['周一'], ['星期一'], ['scheduled', 'mon']],
  },
] as const satisfies (Option & { days: string })[]
export type RunDays = ValueOf<typeof RUN_DAYS>

export const NO_YES = [
  { value: false, label: 'strategy_index_pages_text139' },
  { value: true, label: 'strategy_index_pages_text138' },
] as const satisfies Option<boolean>[]

/** The text key of a setting's value. A word that isn't among the options stays as it is. */
export const labelOf = (options: readonly Option[], value: string) =>
  options.find((option) => option.value === value)?.label ?? value

export const isListed = <Value extends string>(
  options: readonly Option<Value>[],
  value: string | undefined,
): value is Value => options.some((option) => option.value === value)

/** The code for one of the service's words, or for a stored text in either language; undefined if there is none. */
export function readOption<Value extends string>(
  options: readonly Option<Value>[],
  value: unknown,
): Value | Unlisted | undefined {
  if (!hasValue(value)) return undefined
  const text = String(value).trim().toLowerCase()
  const found =
    options.find((option) => option.value === text) ??
    options.find(({ words }) => words?.some((all) => all.every((word) => text.includes(word))))
  return found?.value ?? (String(value) as Unlisted)
}

/** Also accepts a list of days in any order. */
export function readRunDays(value: unknown): RunDays | undefined {
  const days = readJson(value)
  if (!Array.isArray(days)) return readOption(RUN_DAYS, value)
  const sorted = JSON.stringify(days.map(Number).sort((a, b) => a - b))
  return isListed(RUN_DAYS, sorted) ? sorted : (JSON.stringify(days) as Unlisted)
}
