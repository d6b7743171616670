import { fillPlaceholders, getCurrentLocale, normalizeLocale, type Locale } from '@/locale'
import agreements from '@/locale/texts/agreement.json'

/**
 * The user agreement and the texts of the sheet that asks to accept it. They are long: only what shows them
 * may load this module, never the start of the app.
 */
export const agreementLocale = (locale: string = getCurrentLocale()): Locale => normalizeLocale(locale)

export const agreementTitle = (locale?: string) => agreements[agreementLocale(locale)].title

export const agreementParagraphs = (locale?: string) =>
  agreements[agreementLocale(locale)].text
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean)

/** What the sheet says before a strategy trades with real money. */
export function riskConfirmTexts(locale?: string) {
  const texts = agreements[agreementLocale(locale)]
  return { ...texts.RISK_CONFIRM_COPY, paragraphs: texts.LIVE_TRADING_RISK_PARAGRAPHS }
}

/** What it says before a registration, with the boxes to tick. */
export function registrationConfirmTexts(locale?: string) {
  const texts = agreements[agreementLocale(locale)].REGISTRATION_CONFIRM_COPY
  const title = agreementTitle(locale)
  return { ...texts, checks: texts.checks.map((check) => fillPlaceholders(check, { title })) }
}
