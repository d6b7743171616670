export const CN_AREA_CODE = '+86'
/** A mobile number of mainland China. */
export const CN_MOBILE_PATTERN = /^1[3-9]\d{9}$/

/** The countries to choose from: code, region of the flag, name. */
const COUNTRIES = [
  ['+86', 'CN', 'login_index_pages_text34'],
  ['+852', 'HK', 'login_index_pages_text35'],
  ['+853', 'MO', 'login_index_pages_text36'],
  ['+886', 'TW', 'login_index_pages_text37'],
  ['+1', 'US', 'login_index_pages_text38'],
  ['+44', 'GB', 'login_index_pages_text39'],
  ['+81', 'JP', 'login_index_pages_text40'],
  ['+82', 'KR', 'login_index_pages_text41'],
  ['+65', 'SG', 'login_index_pages_text42'],
  ['+60', 'MY', 'login_index_pages_text43'],
  ['+61', 'AU', 'login_index_pages_text44'],
  ['+49', 'DE', 'login_index_pages_text45'],
  ['+33', 'FR', 'login_index_pages_text46'],
  ['+7', 'RU', 'login_index_pages_text47'],
  ['+91', 'IN', 'login_index_pages_text48'],
  ['+66', 'TH', 'login_index_pages_text49'],
  ['+84', 'VN', 'login_index_pages_text50'],
  ['+62', 'ID', 'login_index_pages_text51'],
  ['+63', 'PH', 'login_index_pages_text52'],
  ['+971', 'AE', 'login_index_pages_text53'],
] as const

export const areaCodeOptions = COUNTRIES.map(([code, region, label]) => ({
  code,
  label,
  flag: flagOf(region),
}))

/** An emoji flag is the region's two letters, as regional indicator symbols. */
function flagOf(region: string): string {
  return [...region].map((letter) => String.fromCodePoint(letter.charCodeAt(0) + 0x1f1a5)).join('')
}

const lengthOf = (areaCode: string) => (areaCode === CN_AREA_CODE ? 11 : 15)

/** The account name of users who registered with this number. Chinese numbers have no country code there. */
export const phoneAsAccount = (joined: string) =>
  joined.startsWith(CN_AREA_CODE) ? joined.slice(CN_AREA_CODE.length) : joined

/** The digits of the national number, from whatever was typed, pasted or filled in by the phone. */
export function sanitizePhoneInput(areaCode: string, input: string): string {
  const digits = input.replace(/\D/g, '')
  const country = areaCode.slice(1)
  const hasCountry = input.trim().startsWith(areaCode) || digits.length > lengthOf(areaCode)
  const national = hasCountry && digits.startsWith(country) ? digits.slice(country.length) : digits
  return national.slice(0, lengthOf(areaCode))
}

/** What is wrong with a number, as a text key; empty if nothing is. */
export function validatePhoneNumber(areaCode: string, phone: string): string {
  const number = phone.trim()
  if (!number) return 'utils_phone_utils_text1'
  if (areaCode === CN_AREA_CODE) return CN_MOBILE_PATTERN.test(number) ? '' : 'utils_phone_utils_text2'
  return /^\d{5,15}$/.test(number) ? '' : 'utils_phone_utils_text3'
}

/** The same for a number with its country code, as the service stores it. */
export function validateJoinedPhone(phone: string): string {
  const digits = /^\+(\d{5,18})$/.exec(phone)?.[1]
  if (!digits) return 'utils_phone_utils_text3'
  const isMainland = `+${digits}`.startsWith(CN_AREA_CODE)
  return isMainland && !CN_MOBILE_PATTERN.test(digits.slice(2)) ? 'utils_phone_utils_text2' : ''
}

/** The number in the service's form: "+8613800138000". */
export function joinPhoneNumber(areaCode: string, phone: string): string {
  const number = phone.trim()
  return number && areaCode + number
}
