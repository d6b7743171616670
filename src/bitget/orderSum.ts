import { readNumber } from '@/api/fields'
import { splitMarketPair } from '@/market/pair'
import { sumText, type PlayLimit } from '@/strategy/settings/orderSum'
import { movePoint } from '@/ui/decimal'
import type { InstanceForm } from './config/record'
import { resolveSizingMode, SIZING_FIELD_BY_MODE } from './config/sizing'
import { formatDecimalText } from './format'

/** Data that has to be loaded first; null if unknown. */
interface Known {
  price: number | null
  /** The available funds of the account that trades. */
  funds: number | null
}

const sizeOf = (values: InstanceForm) => values[SIZING_FIELD_BY_MODE[resolveSizingMode(values)]] ?? ''

/** How much each opening puts in, in USDT; null if it isn't known. */
export function openingMargin(values: InstanceForm, { price, funds }: Known): number | null {
  const mode = resolveSizingMode(values)
  const size = readNumber(sizeOf(values)) ?? 0
  const times = readNumber(values.leverage ?? '') ?? 0
  if (!size) return null
  if (mode === 'margin') return size
  if (mode === 'equity_percent') return funds && size * funds
  const position = mode === 'notional' ? size : price && size * price
  return position && times ? position / times : null
}

/** How many openings can be in play at once; undefined if there is no limit, or if it isn't known. */
export function openingLimit({
  position_mode,
  max_lots = '',
  max_opening_orders = '',
}: InstanceForm): PlayLimit | undefined {
  const limits = [max_opening_orders, position_mode === 'lot_pooled' ? max_lots : '']
  const count = Math.min(...limits.map((limit) => readNumber(limit) || Infinity))
  return Number.isFinite(count) ? { of: 'orders', count } : undefined
}

/** How much an instance puts in, with its leverage, and in the user's own unit: "0.5 ETH ≈ 171.00 USDT · 10x". */
export function instanceSum(values: InstanceForm, known: Known): string {
  const mode = resolveSizingMode(values)
  const size = sizeOf(values)
  const counted = () => {
    if (!readNumber(size)) return ''
    if (mode === 'equity_percent') return `${movePoint(size, 2)}%`
    return mode === 'quantity' ? `${formatDecimalText(size)} ${splitMarketPair(values.symbol).base}` : ''
  }
  return sumText(openingMargin(values, known), values.leverage ?? '', counted(), openingLimit(values))
}

/** Whether the available funds aren't enough for a single opening. */
export const isTooLittle = (funds: number, margin: number | null) => funds <= 0 || (margin ?? 0) > funds
