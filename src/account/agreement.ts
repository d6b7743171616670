import { fieldsOf, readJson } from '@/api/fields'
import { fillPlaceholders, getCurrentLocale, normalizeLocale, type Locale } from '@/locale'
import agreements from '@/locale/texts/agreement.json'
import { fillOperatorFields } from './agreementFields'

/** The user agreement is long: only the screens that show it may load this module, never the start of the app. */
export const agreementLocale = (locale: string = getCurrentLocale()): Locale => normalizeLocale(locale)

export const agreementTitle = (locale?: string) => agreements[agreementLocale(locale)].title

export const agreementParagraphs = (locale?: string) =>
  fillOperatorFields(agreements[agreementLocale(locale)].text, (field) => givenFields().line(field))
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean)

const givenFields = () => fieldsOf(readJson(import.meta.env.TORVANE_AGREEMENT_FIELDS))

export function isAgreementHeading(paragraph: string, locale?: string): boolean {
  const title = agreementTitle(locale)
  return (
    /^<.+>$|^第[一二三四五六七八九十百]+条|^Article\s+\d/i.test(paragraph) ||
    [title, `《${title}》`].includes(paragraph)
  )
}

/** The buttons below the agreement, the replies to them, and the boxes to tick. */
export function agreementConfirmTexts(locale?: string) {
  const texts = agreements[agreementLocale(locale)].confirm
  const title = agreementTitle(locale)
  return { ...texts, checks: texts.checks.map((check) => fillPlaceholders(check, { title })) }
}
