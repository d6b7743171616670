/** Digits with at most one point: no sign, no exponent, no thousands separators. */
export const isDecimalText = (text: string) => /^\d+(\.\d+)?$/.test(text.trim())

/** Above 0 and below 100. */
export const isValidPercentText = (text: string) =>
  isDecimalText(text) && /[1-9]/.test(text) && /^0*\d{0,2}(\.|$)/.test(text.trim())

/** The service keeps shares as ratios: 12.5 % is 0.125. Null for what is no decimal. */
export const percentTextToRatio = (text: string) => movePoint(text, -2)
export const ratioTextToPercent = (text: string) => movePoint(text, 2)

/** On the digits themselves, so that no share comes back other than it was typed. */
function movePoint(text: string, places: number): string | null {
  if (!isDecimalText(text)) return null
  const [whole = '', fraction = ''] = text.trim().split('.')
  const digits = `00${whole}${fraction}00`
  const point = 2 + whole.length + places
  const decimals = digits.slice(point).replace(/0+$/, '')
  return digits.slice(0, point).replace(/^0+(?=\d)/, '') + (decimals && `.${decimals}`)
}
