import { formatServiceTime } from '@/platform/days'
import { formatNumber, formatSignedMoneyText, trimZeros, withUnit } from '@/ui/format'

/*
 * How Bitget's figures are written, in addition to `ui/format`. The relay sends most numbers as decimal texts, with
 * more digits than a number can hold.
 */

/** A gain or a loss; exactly zero is "0". */
export const formatSignedAmount = (value: unknown) =>
  Number(value) === 0 && String(value ?? '').trim() ? '0' : formatSignedMoneyText(value)

/** As exact as it came. Beyond 8 decimals, it is cut off rather than rounded: "1,234,567.12345678". */
export function formatDecimalText(value: unknown, decimals = 8): string {
  const [, sign = '', whole, fraction = ''] = /^(-?)(\d+)(?:\.(\d+))?$/.exec(String(value ?? '').trim()) ?? []
  if (whole === undefined) return trimZeros(formatNumber(value, decimals))
  const kept = fraction.slice(0, decimals).replace(/0+$/, '')
  return sign + whole.replace(/\B(?=(\d{3})+$)/g, ',') + (kept && `.${kept}`)
}

/** 0.5 is "50%", 0.1234 is "12.34%". */
export function formatRatioPercent(value: unknown): string {
  const text = formatNumber(value === null || String(value).trim() === '' ? null : Number(value) * 100)
  return withUnit(text.replace(/\.00$/, ''), '%')
}

/** A factor may be infinite, or there may be no trades to calculate it from. The relay says so in a word. */
export function formatProfitFactor(value: unknown, state?: unknown): string {
  const word = String(state ?? '')
    .trim()
    .toLowerCase()
  if (word === 'infinite') return '∞'
  if (word === 'zero') return '0'
  return word === 'no_data' ? '--' : formatNumber(value)
}

/** By the service's clock, like the days of every list. */
export const formatDateTimeMs = (time: number | null | undefined) =>
  time && time > 0 ? formatServiceTime(time) : '--'

export const isMartingaleStrategy = (...words: (string | undefined)[]) =>
  words.some((word) => word?.toLowerCase().includes('martingale'))
