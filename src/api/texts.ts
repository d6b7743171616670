import { getCurrentLocale } from '@/locale'

/** The names of a text that the service writes twice, the app's language first: for the readers of `fieldsOf`. */
export const inOwnLanguage = (name: string) =>
  getCurrentLocale() === 'en' ? [`${name}_en`, name] : [name, `${name}_en`]

/** Blanks stand between Chinese tags, but within English ones: "Trend following". */
const TAG_ENDS = /[,，、|]+|(?<=\p{Script=Han})\s+|\s+(?=\p{Script=Han})/u

/** A list, or a text whose parts are set apart by commas, bars or blanks. */
export function splitTags(value: unknown): string[] {
  const parts = Array.isArray(value) ? value : String(value || '').split(TAG_ENDS)
  return parts.map((part) => String(part || '').trim()).filter(Boolean)
}

/** The lines of a text, without the HTML tags that it may hold. A list comes as lines already. */
export function textLines(value: unknown): string[] {
  const text = Array.isArray(value)
    ? value.join('\n')
    : String(value || '')
        .replace(/<[^>]*>/g, '')
        .trim()
  return text.split(/[\r\n]+/).filter(Boolean)
}

export const hasHtmlTag = (value: unknown) => /<\/?[a-z][^>]*>/i.test(String(value ?? ''))
