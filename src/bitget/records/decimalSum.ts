/** As a plain decimal, also what a number writes as 1e-7; null for no number. */
function plainText(value: unknown): string | null {
  const text = String(value ?? '').trim()
  if (/^-?\d+(\.\d+)?$/.test(text)) return text
  return text && Number.isFinite(Number(text)) ? Number(text).toFixed(20) : null
}

/**
 * The sum of decimals, as exact as they are: the relay sends more digits than a number holds. With an unknown part the
 * whole is unknown.
 */
export function sumDecimals(values: readonly unknown[]): string | null {
  const texts = values.map(plainText)
  if (!texts.length || texts.includes(null)) return null
  const parts = texts.map((text) => text!.split('.') as [string, string?])
  const places = Math.max(...parts.map(([, fraction]) => fraction?.length ?? 0))
  const total = parts.reduce(
    (sum, [whole, fraction = '']) => sum + BigInt(whole + fraction.padEnd(places, '0')),
    0n,
  )
  const digits = String(total < 0n ? -total : total).padStart(places + 1, '0')
  const [whole, fraction] = [digits.slice(0, digits.length - places), digits.slice(digits.length - places)]
  return (total < 0n ? '-' : '') + whole + (fraction && `.${fraction}`)
}
