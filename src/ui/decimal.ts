import { Big } from 'big.js'

/*
 * Amounts are calculated here, exactly as they are written: 0.1 + 0.2 is 0.3, and no share of a balance is slightly
 * off. They come and go as plain decimal texts.
 */

/** A number to calculate with: `plus`, `times`, `div`, `gt` … Undefined for anything that isn't a number. */
export function decimalOf(value: unknown): Big | undefined {
  if (typeof value !== 'number' && typeof value !== 'string') return undefined
  try {
    return new Big(String(value).trim())
  } catch {
    return undefined
  }
}

/** At most this many decimals, no zeros at the end; "" for anything that isn't a number. */
export const formatDecimal = (value: unknown, decimals = 6): string =>
  decimalOf(value)?.round(decimals).toFixed() ?? ''

/** Cut to this many decimals, and never rounded up: nobody can spend more than there is. */
export const cutDecimal = (value: Big | undefined, decimals: number): string =>
  value?.round(decimals, Big.roundDown).toFixed() ?? ''

/** A number exactly as the service gave it: what goes through a form comes back the same. */
export const decimalText = (value: unknown): string | undefined =>
  // A number holds fifteen digits for certain; the rest is noise, like that of 0.1 + 0.2.
  decimalOf(value)?.prec(15).toFixed()

/** The sum with all its digits: Bitget sends more than a number can hold. If one part is unknown, so is the sum. */
export function sumDecimals(values: readonly unknown[]): string | null {
  const parts = values.map(decimalOf)
  if (!parts.length || parts.includes(undefined)) return null
  return parts.reduce((sum, part) => sum!.plus(part!))!.toFixed()
}

/** Digits with at most one point: no sign, no exponent, no thousands separators. */
export const isDecimalText = (text: string) => /^\d+(\.\d+)?$/.test(text.trim())

/** Above 0 and below 100. */
export function isValidPercentText(text: string): boolean {
  const percent = isDecimalText(text) && decimalOf(text)
  return percent ? percent.gt(0) && percent.lt(100) : false
}

/** The service keeps shares as ratios: 12.5 % is 0.125. Null for anything that isn't a decimal. */
export const percentTextToRatio = (text: string) => (isDecimalText(text) ? movePoint(text, -2) : null)
export const ratioTextToPercent = (text: string) => (isDecimalText(text) ? movePoint(text, 2) : null)

/** Anything that isn't a decimal stays as it is. "5." and ".5" are decimals that somebody is still typing. */
export function movePoint(text: string, places: number): string {
  const decimal = /^[\d.]/.test(text.trim()) && decimalOf(text)
  return decimal ? decimal.times(`1e${places}`).toFixed() : text.trim()
}

const GROUPED = /^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/

/**
 * Reads what users type: in some countries the number keys have a comma instead of a point, and copied amounts have
 * commas between the thousands.
 */
export function readDecimal(typed: string): string {
  const text = typed.trim()
  return GROUPED.test(text) ? text.replaceAll(',', '') : text.replace(',', '.')
}

/** The next number up or down, within the limits. Anything that isn't a number counts as 0. */
export function stepDecimal(text: string, by: number, min: number, max = Infinity): string {
  const next = Number(new Big(by).plus(decimalOf(text) ?? 0))
  return decimalText(Math.min(max, Math.max(min, next)))!
}
