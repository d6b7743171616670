/*
 * Pins down the border between asking for a new strategy and asking about strategies, in Chinese
 * and English. The two lists belong together: a pattern loosened for one can break the other, so a
 * new phrase should be tried against both.
 */
import { expect, test } from 'vitest'
import { loadTutorial } from '@/help/tutorial'
import { chapterQuestion } from '@/help/tutorialText'
import { $tr, applyAppLocale } from '@/locale'
import { wantsStrategy } from './strategyWish'

// Some pass only through a part of the sentence: "先做行情分析，再自动生成" fails as a whole because of 分析,
// but its second part has the wish words.
test.each([
  // What the app suggests.
  '帮我生成一个 ETH 的稳健策略',
  'Generate a steady ETH strategy for me',
  '帮我生成一个 BTC 做多策略',
  'Generate a long BTC strategy for me.',
  '生成策略',
  'Generate a strategy',
  // What users write.
  '帮我生成一个 BTC 做多的',
  '能帮我写一个低风险的 SOL 策略吗？',
  'Can you write me a low-risk SOL strategy?',
  'BTC 跌了，给我来一个抄底策略',
  'BTC is falling, please create a strategy that buys the dip',
  '根据我的风险偏好帮我设计一个策略',
  'Hi, could you build a safe, steady strategy with a 1.5% stop?',
  '我想创建一个网格策略',
  "I'd like to create a 5x grid strategy",
  '根据最近的行情生成策略',
  '先做行情分析，再自动生成',
  '今天行情怎么样，适合的话帮我生成',
  '可以自动生成一个 ETH 策略吗？',
  '能生成一个策略给我吗？',
  '帮我生成一个不怎么亏钱的策略',
])('"%s" makes a strategy', (text) => expect(wantsStrategy(text)).toBe(true))

// The object decides in "Write a summary of my strategy": "a summary of my" contains "of", so
// something else is to be written. Wishes inside 「」 are removed before the check.
test.each([
  // What the app suggests.
  '根据我的风险偏好推荐一个策略',
  'Recommend a strategy that suits my profile',
  '今天市场情绪如何？适合哪类策略？',
  'How is the mood today, and which kind of strategy suits it?',
  // What users write.
  '怎么生成策略？',
  'How do I create a strategy?',
  'Can you tell me how to create a strategy?',
  '生成策略要多久？',
  'How long does it take to generate a strategy?',
  '为什么你帮我生成的策略一直亏损？',
  'Why does the strategy that you made lose money?',
  '自动生成的策略靠谱吗',
  '生成策略安全吗？',
  '请解释一下以下内容：\n\n「如果需要，我可以帮我生成策略」',
  'Can a strategy make money while I sleep?',
  '我做多策略亏了',
  'Can you make this strategy safer?',
  '帮我写一份策略分析',
  'Write a summary of my strategy',
  '帮我生成一份 BTC 分析报告',
  'Make a copy of the BTC strategy',
])('"%s" stays a question', (text) => expect(wantsStrategy(text)).toBe(false))

test.each(['zh-Hans', 'en'] as const)('a question about the manual is none, in %s', async (locale) => {
  // The language has to be in place first, since the questions are built with $tr.
  await applyAppLocale(locale)
  const questions = (await loadTutorial()).chapters.map((chapter) => chapterQuestion(chapter, $tr))
  // Comparing the list itself, not its length, makes a failure show the questions that were
  // mistaken for wishes.
  expect(questions.filter(wantsStrategy)).toEqual([])
})
