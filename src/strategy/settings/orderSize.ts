import { fieldsOf, readNumber, type Fields } from '@/api/fields'
import { hasValue } from '@/api/reply'
import { $tr } from '@/locale'
import { toExchangeSymbol } from '@/market/pair'
import { decimalText, formatDecimal } from '@/ui/decimal'
import { CONTRACT_SIZES } from './contractSizes'

/**
 * Five ways to give the size of an order: in coins, in USDT of margin, in contracts, as the cost of an entry, or as a
 * share of the available balance.
 */
const ORDER_INPUT_MODES = ['base', 'quote', 'percent', 'contracts', 'cost'] as const
export type OrderInputMode = (typeof ORDER_INPUT_MODES)[number]

/**
 * How large each order of a strategy is. It always changes as a whole, so that no number ends up with the wrong unit.
 */
export interface OrderSize {
  readonly mode: OrderInputMode
  /** In the unit of the mode, above 0; "" if it is missing. */
  readonly amount: string
  /**
   * The percentage of the available balance from which the amount was calculated, in any mode; "" if there is none.
   */
  readonly percent: string
}

export const NO_AMOUNT: OrderSize = { mode: 'quote', amount: '', percent: '' }

/** What the amount counts. It stays only if the new mode counts the same. */
const UNITS = { base: 'coins', quote: 'margin', percent: 'margin', contracts: 'contracts', cost: 'cost' }

export function changeOrderMode(order: OrderSize, mode: OrderInputMode): OrderSize {
  if (mode === order.mode) return order
  return { mode, amount: UNITS[mode] === UNITS[order.mode] ? order.amount : '', percent: '' }
}

/** An amount that the user types no longer depends on the balance. */
export const typeOrderAmount = ({ mode }: OrderSize, amount: string): OrderSize => ({
  mode,
  amount,
  percent: '',
})

export const isSameOrder = (one: OrderSize, other: OrderSize) =>
  one.mode === other.mode && one.amount === other.amount && one.percent === other.percent

export const isOrderSized = ({ mode, amount, percent }: OrderSize) =>
  (readNumber(amount) ?? 0) > 0 && (mode !== 'percent' || hasOrderPercent(percent))

const AMOUNT_NAMES = /^(order_?quantity_?(value|percent)|initial_?margin|entry_?cost)$/i

/**
 * The order size of a strategy from the service, of a form, or of something that an earlier version has stored.
 * Undefined if the record doesn't mention it. If the configuration has an amount, the record around it doesn't count
 * at all: the percentage of one with the amount of the other would make a third size.
 */
export function readOrderSize(row: object, config: object = {}): OrderSize | undefined {
  const isNamed = Object.keys(config).some((name) => AMOUNT_NAMES.test(name))
  const [first, second] = isNamed ? [config, row] : [row, config]
  return readOwnOrderSize(fieldsOf(first)) ?? readOwnOrderSize(fieldsOf(second))
}

function readOwnOrderSize(field: Fields): OrderSize | undefined {
  const kept = fieldsOf(field.record('order'))
  if (kept.value('mode'))
    return {
      mode: resolveOrderInputMode(kept.value('mode')),
      amount: sizeOf(kept, 'amount'),
      percent: sizeOf(kept, 'percent'),
    }

  const value = sizeOf(field, 'order_quantity_value')
  const margin = sizeOf(field, 'initial_margin')
  const cost = sizeOf(field, 'entry_cost')
  const percent = sizeOf(field, 'order_quantity_percent')
  const [given, unit] = [field.value('order_input_mode'), field.value('order_quantity_unit')]
  const resolved = resolveOrderInputMode(given, unit, margin, cost, percent)
  const mode = resolved === 'quote' && percent ? 'percent' : resolved
  const amount = {
    // `position_count` is always 1 here. Nobody orders one whole coin.
    base: value || sizeOf(field, 'position_size'),
    contracts: value || sizeOf(field, 'position_count', 'position_size'),
    quote: value || margin,
    percent: margin || value,
    cost,
  }[mode]
  const saysNothing =
    mode === 'quote' && !hasValue(field.value('order_quantity_value', 'initial_margin', 'entry_cost'))
  return saysNothing ? undefined : { mode, amount, percent }
}

/** The first number above 0 with one of these names, as text. */
function sizeOf(field: Fields, ...names: string[]): string {
  const found = names.map((name) => field.value(name)).find((value) => (readNumber(value) ?? 0) > 0)
  return decimalText(found) ?? ''
}

/**
 * The size in the service's form: one amount, with its mode and unit. A share is sent as the USDT that it came to,
 * together with the percentage. `none` replaces a missing amount.
 */
export function orderSizeBody<None>({ mode, amount, percent }: OrderSize, none: None) {
  const number = readNumber(amount)
  const size = number && number > 0 ? number : none
  const isMargin = UNITS[mode] === 'margin'
  return {
    order_input_mode: mode === 'cost' ? 'cost' : 'quantity',
    order_quantity_unit: mode === 'base' || mode === 'contracts' ? mode : 'quote',
    order_quantity_value: mode === 'cost' ? null : size,
    order_quantity_percent: mode === 'percent' ? toOrderPercent(percent) : 0,
    initial_margin: isMargin ? size : null,
    entry_cost: mode === 'cost' ? size : null,
    position_count: mode === 'contracts' ? (size ?? 1) : 1,
  }
}

/**
 * Finds the mode from anything that a form or the service may hold: a mode, a label in either language, or the
 * service's pair of mode and unit. If these leave it open, the amounts decide.
 */
export function resolveOrderInputMode(
  mode?: unknown,
  unit?: unknown,
  margin?: unknown,
  cost?: unknown,
  percent?: unknown,
): OrderInputMode {
  const text = choiceText(mode)
  const known = ORDER_INPUT_MODES.find((name) => name === text)
  if (known) return known
  if (/percent|%|百分比/.test(text)) return 'percent'
  if (/cost|成本/.test(text)) return 'cost'
  if (
    /base|按币|btc|eth|sol|xrp|doge|bnb/.test(text) ||
    /^(按(?!.*(usdt|张))|by (?!.*(usdt|contract)))/.test(text)
  )
    return 'base'
  if (/contract|张/.test(text)) return 'contracts'

  const unitText = choiceText(unit)
  const hasCost = (readNumber(cost) ?? 0) > 0
  const hasMargin = (readNumber(margin) ?? 0) > 0
  const byAmount = hasOrderPercent(percent) ? 'percent' : hasCost && !hasMargin ? 'cost' : undefined
  if (/quantity|qty/.test(text)) {
    if (unitText === 'quote') return byAmount ?? 'quote'
    return unitText === 'base' ? 'base' : 'contracts'
  }
  if (/quote|usdt|margin|保证金|金额/.test(text)) return 'quote'
  if (byAmount) return byAmount
  if (unitText === 'base') return 'base'
  if (/contract|张/.test(unitText)) return 'contracts'
  return hasCost && unitText !== 'quote' ? 'cost' : 'quote'
}

/** A choice may also be given as its option, or as a list with one. */
function choiceText(value: unknown): string {
  if (Array.isArray(value)) return choiceText(value[0])
  if (value && typeof value === 'object') {
    const option = value as Record<string, unknown>
    return choiceText(option.value ?? option.label ?? option.text)
  }
  return String(value ?? '')
    .trim()
    .toLowerCase()
}

export const orderInputModeLabel = (mode: OrderInputMode, symbol?: string) =>
  $tr(`strategy_order_input_mode_${mode}`, { coin: baseCoinOf(symbol) })

export const orderInputModeOptions = (symbol?: string, { includePercent = false } = {}) =>
  ORDER_INPUT_MODES.filter((mode) => includePercent || mode !== 'percent').map((mode) => ({
    label: orderInputModeLabel(mode, symbol),
    value: mode,
  }))

export const baseCoinOf = (symbol = '') => symbol.split('/')[0]?.trim().toUpperCase() || 'BTC'

export function toOrderPercent(value: unknown, fallback = 0): number {
  return Math.min(100, Math.max(0, readNumber(value) ?? fallback))
}

export const hasOrderPercent = (value: unknown) => toOrderPercent(value) > 0
export const formatOrderPercent = (value: unknown) => `${formatDecimal(toOrderPercent(value), 2)}%`

/** Coins in one contract; undefined if that isn't known. */
export const contractSizeOf = (symbol: unknown): number | undefined =>
  CONTRACT_SIZES[toExchangeSymbol(symbol)]
