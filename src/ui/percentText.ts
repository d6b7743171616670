/** Digits with at most one point: no sign, no exponent, no thousands separators. */
export const isDecimalText = (text: string) => /^\d+(\.\d+)?$/.test(text.trim())

/** Above 0 and below 100. */
export const isValidPercentText = (text: string) =>
  isDecimalText(text) && /[1-9]/.test(text) && /^0*\d{0,2}(\.|$)/.test(text.trim())

/** The service keeps shares as ratios: 12.5 % is 0.125. Null for what is no decimal. */
export const percentTextToRatio = (text: string) => movePoint(text, -2)
export const ratioTextToPercent = (text: string) => movePoint(text, 2)

function movePoint(text: string, places: number): string | null {
  return isDecimalText(text) ? shiftDecimalString(text, places) : null
}

/**
 * Moves the point on the digits themselves, so that no share comes back other than it was typed. What is no decimal
 * stays as it is; "5." and ".5" are decimals that somebody is typing.
 */
export function shiftDecimalString(text: string, places: number): string {
  const [, whole = '', fraction = ''] = /^(?=\.?\d)(\d*)\.?(\d*)$/.exec(text.trim()) ?? []
  if (!whole && !fraction) return text.trim()
  const room = '0'.repeat(Math.abs(places))
  const digits = room + whole + fraction + room
  const point = room.length + whole.length + places
  const decimals = digits.slice(point).replace(/0+$/, '')
  return (digits.slice(0, point).replace(/^0+(?=\d)/, '') || '0') + (decimals && `.${decimals}`)
}
