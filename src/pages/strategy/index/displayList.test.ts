/*
 * Compares the titles that buildRecommendedList returns, in order. The library cards are passed
 * in, while drafts come from what keepAiRecommendations has kept, so the user state is emptied
 * before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { keepAiRecommendations } from '@/strategy/ai/aiCache'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { buildRecommendedList } from './displayList'

beforeEach(emptyUserState)

const library = (names: string[], more: object = {}) =>
  names.map((name) => normalizeStrategyCard({ id: name, name, ...more }))
const titles = (cards: ReturnType<typeof library>) => buildRecommendedList(cards).map(({ title }) => title)

test('of the drafts and the picks of the AI only three each show, before all others', () => {
  keepAiRecommendations(['d1', 'd2', 'd3', 'd4', 'd5'].map((name) => ({ name, source: 'ai' })))
  // Drafts and picks are counted apart, so d4, d5 and p4 drop out. The picks rise above a and b
  // although the library lists them later.
  const cards = [...library(['a', 'b']), ...library(['p1', 'p2', 'p3', 'p4'], { ai_recommended: true })]
  expect(titles(cards)).toEqual(['d1', 'd2', 'd3', 'p1', 'p2', 'p3', 'a', 'b'])
})

test('no card moves when the next page has more picks', () => {
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString()
  const first = library(Array.from({ length: 15 }, (_, at) => `a${at}`))
  const next = library(['p', 'q', 'r', 's'], { ai_recommended: true, manual_recommendation_until: tomorrow })
  // The picks start at index 15, behind the first page, so neither their mark nor their date lifts
  // them. The cap still drops s, the fourth.
  expect(titles([...first, ...next])).toEqual([...titles(first), 'p', 'q', 'r'])
})

test('a draft that the library holds already shows once, and the pick of the week leads', () => {
  keepAiRecommendations([
    { name: 'same', source: 'ai' },
    { strategy_id: 'b', source: 'system' },
  ])
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString()
  const cards = [
    ...library(['a', 'b']),
    ...library(['same'], { ai_recommended: true }),
    ...library(['week'], { manual_recommendation_until: tomorrow }),
  ]
  // The library's card "same" is itself a pick, which removes the draft of that title. A draft
  // would stand before b.
  expect(titles(cards)).toEqual(['week', 'b', 'same', 'a'])
})
