import { readNumber, type Fields } from '@/api/fields'
import { hasValue } from '@/api/reply'
import { $tr } from '@/locale'
import { toExchangeSymbol } from '@/market/pair'

/**
 * Five ways to say how large an order is: in coins, in USDT of margin, in contracts, as the cost of an entry,
 * or as a share of the available balance.
 */
const ORDER_INPUT_MODES = ['base', 'quote', 'percent', 'contracts', 'cost'] as const
export type OrderInputMode = (typeof ORDER_INPUT_MODES)[number]

/**
 * The mode behind whatever a form or the service holds: a mode, a label in either language, or the service's
 * pair of mode and unit. Where they leave it open, the amounts that are there decide.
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
  const byAmount = hasOrderPercent(percent)
    ? 'percent'
    : hasValue(cost) && !hasValue(margin)
      ? 'cost'
      : undefined
  if (/quantity|qty/.test(text)) {
    if (unitText === 'quote') return byAmount ?? 'quote'
    return unitText === 'base' ? 'base' : 'contracts'
  }
  if (/quote|usdt|margin|保证金|金额/.test(text)) return 'quote'
  if (byAmount) return byAmount
  if (unitText === 'base') return 'base'
  if (/contract|张/.test(unitText)) return 'contracts'
  return hasValue(cost) && unitText !== 'quote' ? 'cost' : 'quote'
}

/** What a form or a row of the service says of an order's size, and the mode that it is meant in. */
export function readOrderInput(field: Fields) {
  const margin = field.value('initial_margin')
  const cost = field.value('entry_cost')
  const percent = field.value('order_quantity_percent')
  const [mode, unit] = [field.value('order_input_mode'), field.value('order_quantity_unit')]
  return { mode: resolveOrderInputMode(mode, unit, margin, cost, percent), margin, cost, percent }
}

/** Pickers hand over their option, or a list with it. */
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

export const isBaseInputMode = (mode: unknown) => resolveOrderInputMode(mode) === 'base'
export const isQuoteInputMode = (mode: unknown) => resolveOrderInputMode(mode) === 'quote'
export const isContractsInputMode = (mode: unknown) => resolveOrderInputMode(mode) === 'contracts'
export const isCostInputMode = (mode: unknown) => resolveOrderInputMode(mode) === 'cost'
export const isPercentInputMode = (mode: unknown) => resolveOrderInputMode(mode) === 'percent'

/** The service knows a share only as the USDT that it comes to. */
export function toOrderInputWire(mode: OrderInputMode) {
  return {
    orderInputMode: mode === 'cost' ? 'cost' : 'quantity',
    orderQuantityUnit: mode === 'base' || mode === 'contracts' ? mode : 'quote',
  }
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

/** A number without trailing zeros, "" for anything else. */
export function formatDecimal(value: unknown, decimals = 6): string {
  const number = readNumber(value)
  if (number === undefined) return ''
  const text = number.toFixed(decimals)
  return text.includes('.') ? text.replace(/\.?0+$/, '') : text
}

/** Coins in one contract; any other symbol counts one. */
const CONTRACT_SIZES: Record<string, number> = {
  BTCUSDT: 0.0001,
  ETHUSDT: 0.001,
  SOLUSDT: 0.01,
  XRPUSDT: 1,
  DOGEUSDT: 10,
}
export const contractSizeOf = (symbol: unknown) => CONTRACT_SIZES[toExchangeSymbol(symbol)] ?? 1
