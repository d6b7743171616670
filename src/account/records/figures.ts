import { formatTime } from '@/platform/time'
import {
  formatExactGain,
  formatFee,
  formatNumber,
  formatSignedMoneyText,
  formatTrimmedNumber,
  withUnit,
} from '@/ui/format'

/** How the exchange's figures are written. An unknown one is "--". */

interface NumberOptions {
  minimumFractionDigits?: number
  maximumFractionDigits?: number
  useGrouping?: boolean
}

/** As exact as it came, without unnecessary zeros: 1234.50000 is "1,234.5", and 0.000123 stays. */
export function formatTradeNumber(
  value: unknown,
  {
    minimumFractionDigits: least = 0,
    maximumFractionDigits: most = 8,
    useGrouping = true,
  }: NumberOptions = {},
): string {
  const text = formatNumber(value, most)
  if (text === formatNumber(null)) return text
  const [whole = '', fraction = ''] = text.split('.')
  const kept = fraction.replace(/0+$/, '').padEnd(Math.min(least, most), '0')
  return (useGrouping ? whole : whole.replaceAll(',', '')) + (kept && `.${kept}`)
}

export const formatPrice = (value: number | null) => formatTradeNumber(value)

/** A number of coins, with at least this many decimals. */
export const formatSize = (value: number | null, minimumFractionDigits = 0) =>
  formatTradeNumber(value, { minimumFractionDigits, useGrouping: false })

/** Money in USDT. */
export const formatAmount = (value: number | null) => formatTradeNumber(value, { maximumFractionDigits: 4 })

/** "+1.2000": a gain or a loss, in USDT. */
export const formatGain = (value: number | null) => formatSignedMoneyText(value, 4)

/** "0.80 / -0.10": the fees, and the funding that was paid or received for holding a position. */
export const formatCosts = ({ fee, funding }: { fee: number | null; funding: number | null }) =>
  fee === null || funding === null ? '--' : `${formatFee(fee)} / ${formatExactGain(funding)}`

/** 0.0123 and 1.23 are both "1.23%": exchanges give ratios in either form. */
export const formatRatio = (value: number | null) =>
  withUnit(formatNumber(value !== null && Math.abs(value) <= 1 ? value * 100 : value), '%')

/** "10x" */
export const formatLeverage = (value: number | null) =>
  value && value > 0 ? `${formatTrimmedNumber(value, 4)}x` : '--'

const timeText = (pattern: string) => (time: number | null) =>
  time === null ? '--' : formatTime(time, pattern, 'shanghai')

/** By the service's clock, like the days that a history can be filtered by. */
export const formatTradeTime = timeText('{y}-{m}-{d} {h}:{i}:{s}')
export const formatTradeShortTime = timeText('{m}/{d} {h}:{i}:{s}')
