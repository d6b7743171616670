/*
 * Turns an instance's record into labelled figures for display, grouped into parts. `configParts`
 * puts the parts together from small functions, most of which leave out a row that has no value.
 * Modes, exits and opening hours are read through the form that the editor uses too, limits and
 * the note straight from the record. Names come from the catalogues if these are given, otherwise
 * from the app's own texts, and at last from the raw code.
 */
import { hasValue } from '@/api/reply'
import { $tr } from '@/locale'
import { pairText } from '@/market/pair'
import type { ExitSentence } from '@/strategy/settings/exitSentence'
import type { Figure } from '@/ui/FigureGrid.vue'
import { withUnit } from '@/ui/format'
import { accountName, useBitgetAccounts } from '../accounts'
import type { InstanceConfigCatalogue, PositionActionsCatalogue } from '../config/catalogues'
import { exitSentence } from '../config/exitSentence'
import { positionActionsOf, readInstanceForm } from '../config/form'
import {
  dynamicParams,
  hasExits,
  modeParams,
  parseDynamicRules,
  type ActionParam,
} from '../config/positionActions'
import { recordOf, textOf, type InstanceForm } from '../config/record'
import { isStopTooLate, paramField } from '../config/sections'
import { hasSize } from '../config/sizing'
import { formatDecimalText, formatRatioPercent } from '../format'
import { sizeInPlay } from '../instanceSize'
import type { BitgetInstance } from './instance'

/**
 * Either may be null. Sizes and modes then get the app's own names, and dynamic rules show as
 * their codes.
 */
export interface Catalogues {
  config: InstanceConfigCatalogue | null
  actions: PositionActionsCatalogue | null
}
export const NO_CATALOGUES: Catalogues = { config: null, actions: null }

/**
 * `title` and `note` hold text keys, not finished texts.
 */
export interface ConfigPart {
  title: string
  figures: Figure[]
  columns?: number
  note?: string
  /** What closes its positions, if the figures are about that. */
  exits?: ExitSentence
}

/** An instance's settings from its record, part by part. A martingale may leave size and exits to its own rules. */
export function configParts(instance: BitgetInstance, catalogues: Catalogues): ConfigPart[] {
  const parts = [
    { title: 'strategy_my_detail_pages_overview', figures: overview(instance, catalogues) },
    { title: 'mine_index_pages_bitgetInstanceSectionRisk', figures: limits(instance), columns: 2 },
    {
      title: 'mine_index_pages_bitgetInstanceSectionActions',
      figures: actions(instance, catalogues),
      columns: 2,
    },
    {
      title: 'mine_index_pages_bitgetProtectionTitle',
      figures: protection(instance, catalogues),
      columns: 2,
      note: 'mine_index_pages_bitgetProtectionOnMargin',
      exits: exitSentence(instance.record, instance.isMartingale),
    },
  ]
  // Only a martingale without exits in its record loses a part. `slice` drops the last one, so
  // protection has to stay at the end of the list.
  const isProtected = !instance.isMartingale || hasExits(positionActionsOf(instance.record))
  return isProtected ? parts : parts.slice(0, -1)
}

/** The text that unfolds at the head of its page: the account, the size of its orders, and the user's own note. */
export const introOf = (instance: BitgetInstance): string =>
  [accountFigure(instance), ...sizeFigure(instance, null), ...noteFigure(instance)]
    .map(({ label, value }) => $tr(label) + $tr('bg_colon') + value)
    .join('\n')

/**
 * A missing pair or timeframe shows as "--", while the size and the note may have no row at all.
 */
function overview(instance: BitgetInstance, { config }: Catalogues): Figure[] {
  const { symbol, timeframe, leverage } = instance
  return [
    accountFigure(instance),
    { label: 'strategy_index_pages_text123', value: pairText(symbol) || '--' },
    { label: 'strategy_index_pages_text124', value: timeframe || '--' },
    { label: 'strategy_index_pages_text125', value: withUnit(formatDecimalText(leverage), 'x') },
    ...sizeFigure(instance, config),
    ...noteFigure(instance),
  ]
}

/** The account on which it trades. */
function accountFigure({ credentialId }: BitgetInstance): Figure {
  // The accounts may not be there yet, or lack this one. Its name is then made from the id alone,
  // with an empty label.
  const known = useBitgetAccounts().accounts?.find((account) => account.credentialId === credentialId)
  const value = credentialId ? accountName(known ?? { label: '', credentialId }) : '--'
  return { label: 'mine_index_pages_bitgetInstanceCredential', value }
}

/**
 * A missing size leaves out the row only for a martingale. Any other strategy keeps it, with "--"
 * as its value.
 */
const sizeFigure = (
  { record, isMartingale }: BitgetInstance,
  config: InstanceConfigCatalogue | null,
): Figure[] => (isMartingale && !hasSize(record) ? [] : [sizeInPlay(record, config)])

function noteFigure({ record }: BitgetInstance): Figure[] {
  const value = textOf(record.note)
  return value ? [{ label: 'mine_index_pages_bitgetStrategyNote', value }] : []
}

/**
 * Each row has a label, the record's key, and the function that writes the value. `usdt` can be
 * named here, above its code, because function declarations are hoisted; as a `const` arrow
 * function it would throw when the module loads.
 */
const LIMITS = [
  ['mine_index_pages_bitgetStrategyMaxNotional', 'max_notional_per_order', usdt],
  ['mine_index_pages_bitgetStrategyMaxExposure', 'max_total_exposure', usdt],
  ['mine_index_pages_bitgetStrategyMaxOrders', 'max_opening_orders', formatDecimalText],
  ['mine_index_pages_bitgetInstanceDailyLossUsdt', 'daily_loss_limit_usdt', usdt],
  ['mine_index_pages_bitgetInstanceDailyLossRatio', 'daily_loss_limit_ratio', formatRatioPercent],
] as const

/**
 * A limit without a value has no row. A daily loss ratio of "0.05" is written as "5%".
 */
const limits = ({ record }: BitgetInstance): Figure[] =>
  LIMITS.flatMap(([label, key, write]) => (hasValue(record[key]) ? { label, value: write(record[key]) } : []))

/**
 * "2000" becomes "2,000 USDT". The space is part of the unit.
 */
function usdt(value: unknown) {
  return withUnit(formatDecimalText(value), ' USDT')
}

function actions({ record }: BitgetInstance, { actions }: Catalogues): Figure[] {
  const own = positionActionsOf(record)
  const mode = (group: string) => textOf(recordOf(own[group]).mode)
  // Only `add_mode` has a family of names to itself. The other three lists share "Mode" when the
  // catalogue has no label.
  const named = (list: keyof PositionActionsCatalogue['labels'], mode: string) =>
    actions?.labels[list][mode] || modeText(list === 'add_mode' ? 'AddMode' : 'Mode', mode)
  // The position mode falls back to "--" and so keeps its row. The other three are left out below
  // when they are empty.
  const rows = [
    ['mine_index_pages_bitgetStrategyPositionMode', 'position_mode', mode('position') || '--'],
    ['mine_index_pages_bitgetInstanceAddMode', 'add_mode', mode('add')],
    ['mine_index_pages_bitgetInstanceReverseMode', 'reverse_mode', mode('reverse')],
    [
      'mine_index_pages_bitgetInstanceOppositeAction',
      'opposite_signal_action',
      textOf(own.opposite_signal_action),
    ],
  ] as const
  // The form has the parameters as flat fields, whichever group of actions they belong to in the
  // record.
  const form = readInstanceForm(record)
  return [
    ...rows.flatMap(([label, list, mode]) => (mode ? { label, value: named(list, mode) } : [])),
    ...openings(form),
    ...params(modeParams(form), form),
  ]
}

/**
 * "both" is missing because it keeps nothing from opening: `openings` turns it into an empty
 * value, which gets no row.
 */
const DIRECTIONS: Record<string, string> = {
  long_only: 'bg_form_entry_long',
  short_only: 'bg_form_entry_short',
}

/** What keeps positions from opening at some signals, or at some hours. */
function openings({ entry_direction = '', opening_start, opening_end }: InstanceForm): Figure[] {
  const direction = entry_direction === 'both' ? '' : $tr(DIRECTIONS[entry_direction] ?? entry_direction)
  // With both times it reads "22:00 – 06:00". A single one stands alone, without the dash.
  const hours = [opening_start, opening_end].filter(Boolean).join(' – ')
  return [
    { label: 'bg_form_entry_direction', value: direction },
    { label: 'bg_form_opening_hours', value: hours },
  ].filter(({ value }) => value)
}

/** The numbers that its choices need. */
const params = (keys: readonly ActionParam[], form: InstanceForm): Figure[] =>
  keys.flatMap((key) => {
    // The unit decides how a number is written: a ratio of "0.1" as "10%", an amount with USDT,
    // anything else as a plain decimal. Parameters that are not filled in get no row.
    const { label, unit } = paramField(key, form)
    const write = unit === 'ratio' ? formatRatioPercent : unit === 'USDT' ? usdt : formatDecimalText
    return form[key] ? { label, value: write(form[key]) } : []
  })

/** The app's own name for a mode, such as "hedge_limited". An unknown mode shows as it is. */
function modeText(family: 'Mode' | 'AddMode', mode: string): string {
  // Capitalises the first letter and each one after an underscore, which it drops: "hedge_limited"
  // becomes "HedgeLimited", and the key ends in "ModeHedgeLimited".
  const name = mode.toLowerCase().replace(/(?:^|_)([a-z])/g, (_, letter: string) => letter.toUpperCase())
  const key = `mine_index_pages_bitget${family}${name}`
  const text = $tr(key)
  // A key that comes back unchanged has no text, so the mode itself is shown rather than the key.
  return text === key ? mode : text
}

/**
 * Take profit and stop loss always have a row, so that a missing stop is seen. Dynamic rules and
 * their numbers follow only if there are some.
 */
function protection({ record }: BitgetInstance, { actions }: Catalogues): Figure[] {
  const form = readInstanceForm(record)
  const { stop_loss_margin_ratio: stop = '', leverage = '' } = form
  const rules = parseDynamicRules(form.dynamic_protection_rule)
  // A rule that the catalogue doesn't list keeps its code, such as "step_trailing".
  const named = (rule: string) => actions?.dynamicRules.find(({ value }) => value === rule)?.label ?? rule
  // Without `position_actions`, the record says nothing about exits. "--" keeps that apart from
  // exits that are known to be absent.
  const none = record.position_actions ? $tr('strategy_exit_none') : '--'
  const ratio = (value?: string) => (value ? formatRatioPercent(value) : none)
  return [
    { label: 'mine_index_pages_bitgetTakeProfitRatio', value: ratio(form.take_profit_margin_ratio) },
    {
      label: 'mine_index_pages_bitgetStopLossRatio',
      value: ratio(stop),
      note: isStopTooLate('stop_loss_margin_ratio', stop, leverage)
        ? 'strategy_liquidation_first'
        : undefined,
    },
    ...(rules.length ? [{ label: 'bg_form_dynamic', value: rules.map(named).join($tr('、')) }] : []),
    ...params(dynamicParams(rules), form),
  ]
}
