const GROUPED = /^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/

/** Number keys of some countries have a comma for the point; a copied amount has it between thousands. */
export function readDecimal(typed: string): string {
  const text = typed.trim()
  return GROUPED.test(text) ? text.replaceAll(',', '') : text.replace(',', '.')
}

/** How many decimals a number is written with, at most as many as it can have. */
export function decimalsOf(text: string): number {
  const [digits = '', exponent = '0'] = text.toLowerCase().split('e')
  return Math.min(17, Math.max(0, (digits.split('.')[1]?.length ?? 0) - Number(exponent)))
}

/** The next number up or down, within the limits; what is no number counts as 0. */
export function stepDecimal(text: string, by: number, min: number, max = Infinity): string {
  const now = Number(text) || 0
  const decimals = Math.max(decimalsOf(String(now)), decimalsOf(String(by)))
  return String(Math.min(max, Math.max(min, Number((now + by).toFixed(decimals)))))
}
