import { $tr, getCurrentLocale } from '@/locale'

/** An unknown value reads "--": missing isn't zero. */
const UNKNOWN = '--'

const numberOf = (value: unknown): number =>
  typeof value === 'number' ? value : typeof value === 'string' && value.trim() ? Number(value) : Number.NaN

function write(value: unknown, text: (number: number) => string): string {
  const number = numberOf(value)
  return Number.isFinite(number) ? text(number) : UNKNOWN
}

function group(number: number, decimals: number): string {
  // Whatever rounds to zero has no sign.
  const digits = number.toFixed(decimals).replace(/^-(?=[0.]+$)/, '')
  const [whole = '', fraction] = digits.split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ',')
  return fraction ? `${grouped}.${fraction}` : grouped
}

/** The sign of the value itself, even if its digits round to zero. */
const signOf = (number: number) => (number > 0 ? '+' : number < 0 ? '-' : '')

/** 1234.5 is "1,234.50". */
export const formatNumber = (value: unknown, decimals = 2) =>
  write(value, (number) => group(number, decimals))

/** An amount without its sign, for where a colour or a word shows it. */
export const formatMoneyText = (value: unknown, decimals = 2) =>
  write(value, (number) => group(Math.abs(number), decimals))

/** A gain or a loss: "+1,234.50", "-0.30", "0.00". */
export const formatSignedMoneyText = (value: unknown, decimals = 2) =>
  write(value, (number) => signOf(number) + group(Math.abs(number), decimals))

/** "1.5000" becomes "1.50", and "1.2340" becomes "1.234". */
const trimToCents = (digits: string) => digits.replace(/(\.\d\d\d*?)0+$/, '$1')

/** A gain or a loss as exact as the service counts, and never without its cents: "+1,234.5679", "-0.30", "0.00". */
export const formatExactGain = (value: unknown) => trimToCents(formatSignedMoneyText(value, 4))

/** 12.5 is "12.50%". */
export const formatPercent = (value: unknown, decimals = 2) =>
  write(value, (number) => `${number.toFixed(decimals)}%`)

/** "+12.50%", "-3.20%", "0.00%". */
export const formatSignedPercent = (value: unknown, decimals = 2) =>
  write(value, (number) => `${signOf(number)}${Math.abs(number).toFixed(decimals)}%`)

/** Green for a gain, red for a loss. A percentage may come as a text with its sign. */
export function signTone(value: unknown): 'up' | 'down' | undefined {
  const number = numberOf(typeof value === 'string' ? value.replace(/\s*%\s*$/, '') : value)
  return number > 0 ? 'up' : number < 0 ? 'down' : undefined
}

/** "1.50" becomes "1.5", and "2.00" becomes "2". */
export const trimZeros = (digits: string) => digits.replace(/(\.\d*[1-9])0+$|\.0+$/, '$1')

/** What was paid, without the sign that only some services give it: "0.36", "0.0012". */
export const formatFee = (value: unknown) =>
  write(value, (number) => {
    const size = Math.abs(number)
    return trimToCents(group(size, size >= 0.0001 ? 4 : 12))
  })

/** At most this many decimals, no zeros at the end: 12.50 is "12.5". */
export const formatTrimmedNumber = (value: unknown, decimals = 2) =>
  write(value, (number) => trimZeros(number.toFixed(decimals)))

/** A number of coins, as exact as its size needs: 650.12, 1.5, 0.00001235. */
export const formatQuantity = (value: unknown) => {
  const size = Math.abs(numberOf(value))
  return formatTrimmedNumber(value, size >= 100 ? 2 : size >= 1 ? 4 : 8)
}

/** A whole number: 1204 is "1,204". */
export const formatCount = (value: unknown) => write(value, (number) => group(Math.trunc(number), 0))

/** When a text wraps, its dots stay at the end of a line. */
export const wrapped = (text: string) => text.replaceAll(' · ', '\u00a0· ')

const widthInDigits = (letter: string) =>
  /[.,]/.test(letter) ? 0.6 : letter === '%' ? 1.7 : /[A-Z]/.test(letter) ? 1.2 : 1

/** How many digits are about as wide as the longest part that can't wrap. */
export const digitsOf = (text: string) =>
  Math.max(
    ...text.split(' ').map((part) => [...part].reduce((sum, letter) => sum + widthInDigits(letter), 0)),
  )

/** An unknown value gets no unit. */
export const withUnit = (text: string, unit: string) => (text === UNKNOWN ? text : text + unit)

export const onlyKnown = <Figure extends { value: string }>(figures: readonly Figure[]): Figure[] =>
  figures.filter(({ value }) => value !== UNKNOWN)

const UNITS = {
  en: [
    [1e12, 'T'],
    [1e9, 'B'],
    [1e6, 'M'],
    [1e3, 'K'],
  ],
  'zh-Hans': [
    [1e12, '万亿'],
    [1e8, '亿'],
    [1e4, '万'],
  ],
} as const

/** A large amount, shortened: "12.35M" in English, "1234.57万" in Chinese. */
export function formatCompactAmount(value: unknown): string {
  return write(value, (number) => {
    const [size, unit] = UNITS[getCurrentLocale()].find(([size]) => number >= size) ?? [1, '']
    return (number / size).toFixed(2) + unit
  })
}

/** A gain or a loss that fits into a small cell: "+12.3", "-0.05", "+1.2K". */
export function formatShortAmount(value: unknown): string {
  return write(value, (number) => {
    const size = Math.abs(number)
    const [one, unit] = UNITS[getCurrentLocale()].find(([from]) => size >= from) ?? [1, '']
    const share = size / one
    const decimals = share < 10 ? (unit ? 1 : 2) : share < 100 && !unit ? 1 : 0
    return signOf(number) + trimZeros(share.toFixed(decimals)) + unit
  })
}

/** Texts one after the other, such as "Leverage, Stop loss". */
export const listOfTexts = (texts: readonly string[]) => texts.map((text) => $tr(text)).join($tr('、'))
