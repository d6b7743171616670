/** Number keys of some countries have a comma for the point. */
export const readDecimal = (typed: string) => typed.trim().replace(',', '.')

/** The next number up or down, not below the least; what is no number counts as 0. */
export function stepDecimal(text: string, by: number, min: number): string {
  const now = Number(text) || 0
  return String(Number(Math.max(min, now + by).toFixed(2)))
}
