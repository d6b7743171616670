import { Big } from 'big.js'

/*
 * Amounts are reckoned here, exactly as they are written: 0.1 + 0.2 is 0.3, and no share of a balance is a hair off.
 * They come and go as plain decimal texts.
 */

/** A number to reckon with: `plus`, `times`, `div`, `gt` … Nothing for what is no number. */
export function decimalOf(value: unknown): Big | undefined {
  if (typeof value !== 'number' && typeof value !== 'string') return undefined
  try {
    return new Big(String(value).trim())
  } catch {
    return undefined
  }
}

/** With at most so many decimals and no zeros at the end; "" for what is no number. */
export const formatDecimal = (value: unknown, decimals = 6): string =>
  decimalOf(value)?.round(decimals).toFixed() ?? ''

/** With so many decimals, and never more than it was: what there is to spend isn't rounded up. */
export const cutDecimal = (value: Big | undefined, decimals: number): string =>
  value?.round(decimals, Big.roundDown).toFixed() ?? ''

/** A number as the service gave it, without rounding: what goes through a form comes back the same. */
export const decimalText = (value: unknown): string | undefined =>
  // Fifteen digits are what a number holds for certain; the rest is noise such as that of 0.1 + 0.2.
  decimalOf(value)?.prec(15).toFixed()

/** The sum, with all its digits: Bitget sends more than a number holds. With an unknown part the whole is unknown. */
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

/** The service keeps shares as ratios: 12.5 % is 0.125. Null for what is no decimal. */
export const percentTextToRatio = (text: string) => (isDecimalText(text) ? movePoint(text, -2) : null)
export const ratioTextToPercent = (text: string) => (isDecimalText(text) ? movePoint(text, 2) : null)

/** What is no decimal stays as it is; "5." and ".5" are decimals that somebody is typing. */
export function movePoint(text: string, places: number): string {
  const decimal = /^[\d.]/.test(text.trim()) && decimalOf(text)
  return decimal ? decimal.times(`1e${places}`).toFixed() : text.trim()
}

const GROUPED = /^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/

/** What is typed: number keys of some countries have a comma for the point; a copied amount has it between thousands. */
export function readDecimal(typed: string): string {
  const text = typed.trim()
  return GROUPED.test(text) ? text.replaceAll(',', '') : text.replace(',', '.')
}

/** The next number up or down, within the limits; what is no number counts as 0. */
export function stepDecimal(text: string, by: number, min: number, max = Infinity): string {
  const next = Number(new Big(by).plus(decimalOf(text) ?? 0))
  return decimalText(Math.min(max, Math.max(min, next)))!
}
