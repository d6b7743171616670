/*
 * Checks that questions offered in the app reach the intended topic in both languages. The first
 * matching pattern wins in answerOn, so a reordered or widened pattern can break this.
 */
import { expect, test } from 'vitest'
import chinese from '../../src/locale/texts/chinese-keys.json' with { type: 'json' }
import home from '../../src/locale/texts/home.json' with { type: 'json' }
import type { Text } from '../call.ts'
import { answerOn, FOLLOW_UPS, PROMPT_GROUPS } from './assistant.ts'

/**
 * Names the prompts by position across all groups: a prompt inserted before the last one shifts
 * these names.
 */
const [analysis, mood, pick, creation, leverage] = PROMPT_GROUPS.flatMap(({ prompts }) => prompts)

test.each([
  ['coin', analysis],
  ['mood', mood],
  ['recommend', pick],
  ['generate', creation],
  ['generate', ['根据最近的行情生成策略', 'Generate a strategy for this market']],
  ['leverage', leverage],
  ['leverage', FOLLOW_UPS[0]],
  ['recommend', FOLLOW_UPS[1]],
  ['coin', FOLLOW_UPS[2]],
  ['coin', home.market_detail_pages_text33],
  ['coin', home.market_detail_pages_text35],
  ['coin', home.market_detail_pages_text37],
  ['tutorial', chinese['我正在查看Torvane APP 使用教程「{title}」（{category}）。']],
])('a question that the app offers gets an answer on its subject: %s, %j', (topic, question) => {
  // Both languages are asked, hence the topic twice.
  expect((question as Text).map((text) => answerOn(text).topic)).toEqual([topic, topic])
})
