/*
 * Checks that each language's texts fit together: the title filled into the first checkbox must be
 * the one the agreement itself opens with.
 */
import { expect, test } from 'vitest'
import { agreementParagraphs, agreementTitle, registrationConfirmTexts, riskConfirmTexts } from './agreement'

// The odd casing of EN-us has to be normalized to the same texts as plain en.
test.each([
  ['zh_CN', '风险确认', '我已阅读并同意《量化策略软件用户服务及风险告知协议》。'],
  ['EN-us', 'Risk Confirmation', `I have read and agree to the ${agreementTitle('en')}.`],
])('the agreement in %s names itself in what the user ticks', (locale, title, firstCheck) => {
  expect(riskConfirmTexts(locale)).toMatchObject({ title, paragraphs: { length: 3 } })
  expect(registrationConfirmTexts(locale).checks[0]).toBe(firstCheck)
  expect(agreementParagraphs(locale)[0]).toContain(agreementTitle(locale))
  expect(agreementParagraphs(locale).every((line) => line && line === line.trim())).toBe(true)
})
