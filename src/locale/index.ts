import { readonly, ref } from 'vue'

export type Locale = 'zh-Hans' | 'en'

const locale = ref<Locale>('zh-Hans')

export const getCurrentLocale = (): Locale => locale.value
export const localeVersion = readonly(ref(0))

/** The one translate function: a catalogue key, a Chinese text or plain text, with placeholder values. */
export function $tr(key: string, _values?: Record<string, unknown>): string {
  return key
}
