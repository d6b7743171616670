import { readNumber } from '@/api/fields'

/** A number without trailing zeros, "" for anything else. */
export function formatDecimal(value: unknown, decimals = 6): string {
  const number = readNumber(value)
  if (number === undefined) return ''
  const text = number.toFixed(decimals)
  return text.includes('.') ? text.replace(/\.?0+$/, '') : text
}

/** A number as the service gave it, without rounding: what goes through a form comes back the same. */
export function decimalText(value: unknown): string | undefined {
  const number = readNumber(value)
  if (number === undefined) return undefined
  // Fifteen digits are what a number holds for certain; the rest is noise such as that of 0.1 + 0.2.
  const text = String(Number(number.toPrecision(15)))
  return text.includes('e') ? formatDecimal(number, 20) : text
}
