import { formatNumber, trimZeros } from '@/ui/format'

/** Smaller prices show more decimals: [from this price on, decimals]. */
const DECIMALS = [
  [10_000, 2],
  [1000, 3],
  [10, 4],
  [1, 5],
  [0.1, 6],
  [0.01, 7],
  [0, 8],
] as const

export function priceDecimals(price: number): number {
  const size = Math.abs(price) || 0
  return DECIMALS.find(([limit]) => size >= limit)![1]
}

/** The text of a price, and separately its trailing zeros. */
export function splitPrice(price: number, decimals = priceDecimals(price)): { text: string; zeros: string } {
  if (!price) return { text: '--', zeros: '' }
  const digits = formatNumber(price, decimals)
  const text = trimZeros(digits)
  return { text, zeros: digits.slice(text.length) }
}

/** "1,234.5", without trailing zeros; "--" without a price. */
export const formatMarketPrice = (price: number, decimals?: number): string =>
  splitPrice(price, decimals).text

/** A rough rate, for estimates only. */
const YUAN_PER_USDT = 7.24

/** "≈ ¥470,600.00" */
export const yuanText = (amount: number) => `≈ ¥${formatNumber(amount)}`

export const formatYuanEstimate = (price: number) => (price > 0 ? yuanText(price * YUAN_PER_USDT) : '≈ --')

/** "+1.50%"; "--" for a change that isn't known. */
export function formatChangePercent(change: number | null): string {
  if (change === null || !Number.isFinite(change)) return '--'
  if (Math.abs(change) < 0.005) return '0.00%'
  return `${change > 0 ? '+' : ''}${change.toFixed(2)}%`
}

export type Trend = 'is-up' | 'is-down' | 'is-flat'

export function trendClass(change: number | null): Trend {
  if (!change) return 'is-flat'
  return change > 0 ? 'is-up' : 'is-down'
}
