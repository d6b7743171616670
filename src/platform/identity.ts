import { storage } from './storage'

/**
 * Where every request goes, and what it says about the app. Like the storage, this needs no Vue: the page itself sends
 * its first requests with it, before the app's script has arrived.
 */
export type Locale = 'zh-Hans' | 'en'

const DEVICE_ID = 'tq_device_id'
const LOCALE_CHOICE = ['app-locale', 'personal-center-language']

/** The start of every call's address; "{origin}" stands for the address that the app is served from. */
export const readBaseURL = (setting = '', origin: string) =>
  setting
    .trim()
    .replace('{origin}', () => origin)
    .replace(/\/+$/, '')

/** English for every kind of English, Chinese for all other languages. */
export function normalizeLocale(language: unknown): Locale {
  return /^\s*en/i.test(String(language ?? '')) ? 'en' : 'zh-Hans'
}

/** The user's choice, else the phone's language. */
export const getInitialLocale = (): Locale =>
  normalizeLocale(LOCALE_CHOICE.map((key) => storage.text(key)).find(Boolean) ?? navigator.language)

export const hasLocaleChoice = () => LOCALE_CHOICE.some((key) => storage.text(key))

export function keepLocaleChoice(locale: Locale): void {
  for (const key of LOCALE_CHOICE) storage.set(key, locale)
}

/** Empty until the phone has one. */
export const getKeptDeviceId = () => cleanDeviceId(storage.get(DEVICE_ID))
export const keepDeviceId = (id: string) => storage.set(DEVICE_ID, id)

export function cleanDeviceId(value: unknown): string {
  const text = String(value ?? '').trim()
  return text === 'null' || text === 'undefined' ? '' : text.slice(0, 128)
}

export const commonHeaders = (locale: Locale, deviceId: string): Record<string, string> => ({
  'Accept-Language': locale,
  'X-Language': locale,
  Lang: locale,
  ...(deviceId && { 'X-Device-Id': deviceId }),
})

export const tokenHeaders = (token = ''): Record<string, string> =>
  token ? { Authorization: `Bearer ${token}`, token } : {}
