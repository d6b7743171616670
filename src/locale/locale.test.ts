/*
 * Checks the catalogue files as data, then the functions that pick a language and show texts in
 * it. The catalogue pairs are flattened once, when the module loads. The other tests mostly switch
 * with `applyAppLocale` and read the outcome through `$tr`, a mounted template, the document and
 * storage. The current locale is module state that outlives a test, so a test that depends on it
 * first switches to the language it starts from.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import { storage } from '@/platform/storage'
import {
  $tr,
  applyAppLocale,
  fillPlaceholders,
  getCurrentLocale,
  getInitialLocale,
  getLanguageOptions,
  localeVersion,
  normalizeLocale,
} from '.'
import * as texts from './texts'

/**
 * By key, the Chinese text and then the English one.
 */
type Family = Record<string, [string, string]>
const pageData = ['tutorial', 'tutorial-en', 'agreement']
/**
 * A flat list of entries, not one merged record, so that a key standing in two files is still seen
 * twice.
 */
const families = Object.entries(
  import.meta.glob<Family>('./texts/*.json', { eager: true, import: 'default' }),
)
  .filter(([file]) => !pageData.some((name) => file.endsWith(`/${name}.json`)))
  .flatMap(([, family]) => Object.entries(family))

/**
 * Sorted, because the two languages may order their placeholders differently. `{n}`, `{{ n }}` and
 * `{n|trade|trades}` all give `n`.
 */
const namesOf = (text: string) => [...text.matchAll(/\{\{?\s*(\w+)\s*[}|]/g)].map(([, name]) => name).sort()

test('every text stands in both languages, once, with the same placeholders', () => {
  const unlike = families.filter(([, [zh, en]]) => namesOf(zh).join() !== namesOf(en).join())
  expect(unlike).toEqual([])
  // The English text may be empty, as the one of `strategy.detail.aiOpt.tradesUnit` is; the
  // Chinese one may not.
  expect(families.filter(([, pair]) => pair.length !== 2 || !pair[0])).toEqual([])
  const keys = families.map(([key]) => key)
  expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([])
})

// `constructor` comes back as written because `$tr` looks only at own properties of the texts.
test.each([
  ['common.cancel', '取消', 'Cancel'],
  ['language.en', 'English', 'English'],
  ['page.index.home', '首页', 'Home'],
  ['bg_martingale_badge', '马丁', 'Martingale'],
  ['strategy.detail.aiOpt.tradesUnit', '笔', ''],
  ['page.strategy.martingaleEdit', '编辑马丁策略', 'Edit Martingale Strategy'],
  ['page.mine.orderDetail', '成交明细', 'Trade details'],
  // Chinese texts, also those that several phrases share
  ['视频教程', '视频教程', 'Video Tutorials'],
  ['查看全部', '查看全部', 'View all'],
  ['天', '天', 'days'],
  ['已结束', '已结束', 'Closed'],
  ['进行中', '进行中', 'In progress'],
  ['启动策略', '启动策略', 'Start Strategy'],
  ['：', '：', ': '],
  // what no catalogue holds
  ['BTC/USDT', 'BTC/USDT', 'BTC/USDT'],
  ['constructor', 'constructor', 'constructor'],
  ['', '', ''],
])('%s is "%s" in Chinese and "%s" in English', async (key, chinese, english) => {
  await applyAppLocale('zh-Hans')
  expect($tr(key)).toBe(chinese)
  await applyAppLocale('en')
  expect($tr(key)).toBe(english)
})

test('what is not a text passes through', () => {
  expect([$tr(5), $tr(null), $tr(undefined)]).toEqual([5, null, undefined])
})

// `$&` stays literal because the replacement comes from a function, and a filled-in value isn't
// searched for placeholders again.
test.each([
  ['{n} of {{ total }}', { n: 1 }, '1 of {{ total }}'],
  ['{{coin}} {{ coin }} { coin }', { coin: 'BTC' }, 'BTC BTC { coin }'],
  ['{name}', { name: '$& $1 {name}' }, '$& $1 {name}'],
  ['{toString} {empty} {zero}', { empty: null, zero: 0 }, '{toString} {empty} 0'],
  ['{n}', undefined, '{n}'],
  ['{n|trade|trades}, {m|day|days}', { n: '1', m: 26 }, '1 trade, 26 days'],
])('%s with %o reads %s', (text, values, filled) => expect(fillPlaceholders(text, values)).toBe(filled))

test.each([
  ['en_US', 'en'],
  ['EN-gb', 'en'],
  [' english', 'en'],
  ['zh_CN', 'zh-Hans'],
  ['zh-Hant', 'zh-Hans'],
  ['fr', 'zh-Hans'],
  ['', 'zh-Hans'],
  [undefined, 'zh-Hans'],
])('the language %s speaks %s', (language, locale) => expect(normalizeLocale(language)).toBe(locale))

test('starts in the chosen language, else in the one of the phone', () => {
  storage.remove('app-locale', 'personal-center-language')
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('en-GB')
  expect(getInitialLocale()).toBe('en')
  // This key decides only while `app-locale` is missing; below, `app-locale` wins although the two
  // disagree.
  storage.set('personal-center-language', 'zh-Hans')
  expect(getInitialLocale()).toBe('zh-Hans')
  storage.set('app-locale', 'en')
  expect(getInitialLocale()).toBe('en')
})

test('a switch reaches templates, the document and the stored choice', async () => {
  await applyAppLocale('zh-Hans')
  const before = localeVersion.value
  const page = mount(defineComponent({ template: `<p>{{ $tr('common.cancel') }}</p>` }))
  expect(page.text()).toBe('取消')

  await applyAppLocale('en_US')
  // Vue renders again asynchronously, so the new text is in the page only after a tick.
  await nextTick()
  expect(page.text()).toBe('Cancel')
  expect(document.documentElement.lang).toBe('en')
  expect(getLanguageOptions().map(({ label }) => label)).toEqual(['简体中文', 'English'])
  expect([storage.get('app-locale'), storage.get('personal-center-language')]).toEqual(['en', 'en'])

  // Switching to the current language doesn't raise the version, so the two calls count as one
  // change.
  await applyAppLocale('en')
  expect(localeVersion.value).toBe(before + 1)
  await applyAppLocale('zh-Hans', { persist: false })
  expect(storage.get('app-locale')).toBe('en')
})

test('the latest switch counts, and one without texts changes nothing', async () => {
  await applyAppLocale('zh-Hans')
  // The second call asks for the language still in force, so it fetches nothing and only raises
  // `switches`. The English texts then arrive for an outdated turn and are dropped.
  await Promise.all([applyAppLocale('en'), applyAppLocale('zh-Hans')])
  expect([getCurrentLocale(), storage.get('app-locale')]).toEqual(['zh-Hans', 'zh-Hans'])

  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(texts, 'fetchTexts').mockRejectedValue(new Error('offline'))
  // The failed fetch is caught and logged, so the call resolves with the old language instead of
  // rejecting.
  expect(await applyAppLocale('en')).toBe('zh-Hans')
  expect([$tr('common.cancel'), storage.get('app-locale')]).toEqual(['取消', 'zh-Hans'])
})
