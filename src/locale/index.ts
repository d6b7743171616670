import { readonly, ref, shallowRef } from 'vue'
import {
  getInitialLocale,
  hasLocaleChoice,
  keepLocaleChoice,
  normalizeLocale,
  type Locale,
} from '@/platform/identity'
import { onDeviceLanguageChange, setDocumentLanguage } from '@/platform/system'
import { fetchTexts, readFirstTexts, type Texts } from './texts'

export { getInitialLocale, normalizeLocale, type Locale }
export type TextValues = Readonly<Record<string, unknown>>

const locale = ref<Locale>('zh-Hans')
const texts = shallowRef<Texts>({})
/** The texts that came with the page. They are kept apart, so that nothing renders again when the others arrive. */
const firstTexts = shallowRef<Texts>({})
const version = ref(0)
let switches = 0

export const getCurrentLocale = (): Locale => locale.value
/** Goes up with every change of language. Whatever shows texts from the service watches it and loads again. */
export const localeVersion = readonly(version)

/**
 * The one translate function. It takes a key, a Chinese text or plain text; plain text comes back as it is. Anything
 * that isn't a text passes through, so that fields of a reply can be given as they come.
 */
export function $tr(key: string, values?: TextValues): string
export function $tr<T>(key: T, values?: TextValues): T | string
export function $tr(key: unknown, values?: TextValues): unknown {
  if (typeof key !== 'string') return key
  const known = Object.hasOwn(firstTexts.value, key) ? firstTexts.value : texts.value
  const text = Object.hasOwn(known, key) ? known[key] : key
  return fillPlaceholders(text, values)
}

const PLACEHOLDER = /\{\{\s*(\w+)\s*\}\}|\{(\w+)(?:\|([^|}]+)\|([^|}]+))?\}/g

/**
 * Fills in `{name}`, `{{ name }}` and `{count|trade|trades}`, which gives "1 trade" or "2 trades". A placeholder without
 * a value stays as written.
 */
export function fillPlaceholders(text: unknown, values?: TextValues): string {
  const source = String(text ?? '')
  if (!values) return source
  return source.replace(PLACEHOLDER, (written, double, single, one, many) => {
    const value = Object.hasOwn(values, double ?? single) ? values[double ?? single] : undefined
    if (value === undefined || value === null) return written
    return many ? `${value} ${Number(value) === 1 ? one : many}` : String(value)
  })
}

/**
 * Switches the app's language and resolves with the one it speaks now: if the texts can't be fetched, the old one
 * stays. Of several switches, the latest counts.
 */
export async function applyAppLocale(language: string, { persist = true } = {}): Promise<Locale> {
  const wanted = normalizeLocale(language)
  if (wanted === locale.value) switches++
  else await speak(wanted).catch((error: Error) => console.warn('[locale]', error.message))
  if (persist && wanted === locale.value) keepLocaleChoice(wanted)
  return locale.value
}

export const getLanguageOptions = (): { label: string; value: Locale }[] => [
  { label: $tr('language.zhHans'), value: 'zh-Hans' },
  { label: $tr('language.en'), value: 'en' },
]

export const getLanguageName = () =>
  getLanguageOptions().find(({ value }) => value === getCurrentLocale())?.label ?? ''

/** Awaited before the first screen; rejects when its texts can't be fetched. */
export async function startLocale(): Promise<void> {
  locale.value = getInitialLocale()
  setDocumentLanguage(locale.value)
  const first = readFirstTexts(locale.value)
  if (first) firstTexts.value = first
  else await allTexts()
  onDeviceLanguageChange(() => {
    if (!hasLocaleChoice()) void applyAppLocale(getInitialLocale(), { persist: false })
  })
}

let others: Promise<void> | undefined

/** The page brings the texts of the app's first script. Anything that loads later waits for the rest. */
export function allTexts(): Promise<void> {
  others ??= fetchOthers().catch((error: unknown) => {
    others = undefined
    throw error
  })
  return others
}

/** Loads code that needs more texts than the page has brought. */
export async function withTexts<Code>(load: () => Promise<Code>): Promise<Code> {
  const [code] = await Promise.all([load(), allTexts()])
  return code
}

async function fetchOthers(): Promise<void> {
  const wanted = locale.value
  const wantedTexts = await fetchTexts(wanted)
  // If the language has changed in the meantime, its texts are there.
  if (wanted === locale.value) texts.value = wantedTexts
}

async function speak(wanted: Locale): Promise<void> {
  const turn = ++switches
  const wantedTexts = await fetchTexts(wanted)
  if (turn !== switches) return
  texts.value = wantedTexts
  firstTexts.value = {}
  setDocumentLanguage(wanted)
  if (wanted === locale.value) return
  locale.value = wanted
  version.value++
}
