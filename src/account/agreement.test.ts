/*
 * Checks the agreement's paragraphs, headings and confirm texts in both languages. The operator's
 * fields are read again with each call, so a value stubbed in the middle of a test counts from
 * then on.
 */
import { expect, test, vi } from 'vitest'
import { agreementConfirmTexts, agreementParagraphs, agreementTitle, isAgreementHeading } from './agreement'

const text = (locale: string) => agreementParagraphs(locale).join('\n')

test.each([
  ['zh_CN', '我已阅读并同意《量化策略软件用户服务及风险告知协议》。'],
  ['EN-us', `I have read and agree to the ${agreementTitle('en')}.`],
])('the agreement in %s: 47 articles in 7 parts below its title', (locale, firstCheck) => {
  const paragraphs = agreementParagraphs(locale)
  const headings = paragraphs.filter((line) => isAgreementHeading(line, locale))
  expect(headings).toHaveLength(1 + 7 + 47)
  expect(headings[0]).toBe(paragraphs[0])
  expect(paragraphs.every((line) => line && line === line.trim())).toBe(true)
  expect(agreementConfirmTexts(locale).checks[0]).toBe(firstCheck)
})

// Near misses: `Article` needs whitespace and a digit after it, 第 needs 条 right after its
// numerals, and `<…>` needs something inside and nothing behind.
test.each(['Articles of association', '第二次通知', '< >x', '<>'])('%s is no heading', (line) => {
  expect(isAgreementHeading(line, 'en')).toBe(false)
})

test('the operator fills in his fields; one that he leaves out stays marked', () => {
  vi.stubEnv(
    'TORVANE_AGREEMENT_FIELDS',
    '{"公司名称": "某某公司", "company name": "Acme Ltd", "公司地址": ""}',
  )
  expect(text('zh')).toContain('由您与某某公司（以下称“平台”）订立')
  expect(text('zh')).toContain('通信地址：【公司地址】')
  expect(text('en')).toContain('between you and Acme Ltd (the "Platform")')
  // Unreadable JSON doesn't throw; the field just keeps its marker.
  vi.stubEnv('TORVANE_AGREEMENT_FIELDS', 'no JSON')
  expect(text('en')).toContain('between you and [company name]')
})
