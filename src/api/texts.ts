import { getCurrentLocale } from '@/locale'

/**
 * The names of a text that the service sends in two languages, the app's language first. For the readers of
 * `fieldsOf`.
 */
export const inOwnLanguage = (name: string) =>
  getCurrentLocale() === 'en' ? [`${name}_en`, name] : [name, `${name}_en`]

/** Spaces separate Chinese tags, but English tags contain them: "Trend following". */
const TAG_ENDS = /[,，、|]+|(?<=\p{Script=Han})\s+|\s+(?=\p{Script=Han})/u

/** A list, or a text whose parts are separated by commas, bars or spaces. */
export function splitTags(value: unknown): string[] {
  const parts = Array.isArray(value) ? value : String(value || '').split(TAG_ENDS)
  return parts.map((part) => String(part || '').trim()).filter(Boolean)
}

/** The lines of a text, without any HTML tags. A list already consists of lines. */
export function textLines(value: unknown): string[] {
  const text = Array.isArray(value)
    ? value.join('\n')
    : String(value || '')
        .replace(/<[^>]*>/g, '')
        .trim()
  return text.split(/[\r\n]+/).filter(Boolean)
}

export const hasHtmlTag = (value: unknown) => /<\/?[a-z][^>]*>/i.test(String(value ?? ''))
