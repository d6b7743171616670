/*
 * Checks how ratio texts are read, how the score adds up and in which order cards end up. Raw rows
 * pass through normalizeStrategyCard first, and the orders are compared by title alone.
 */
import { expect, test } from 'vitest'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { compareStrategyItems, comprehensiveScore, parseRatio, sortStrategies, type SortKey } from './sorting'

test.each([
  ['1:2.5', 2.5],
  ['1：2.5', 2.5],
  ['0:3', -1],
  ['--', -1],
  ['', -1],
  ['1.8', 1.8],
])('the ratio "%s" counts %s', (text, ratio) => expect(parseRatio(text)).toBe(ratio))

test('the score weighs return, win rate, users and trades', () => {
  // 4 × 12.5 + 2 × 60 + 0.02 × 100 + 0.01 × 40 = 50 + 120 + 2 + 0.4.
  const row = { monthly_return: '12.5%', win_rate: '60%', uses: 100, trades: 40 }
  expect(comprehensiveScore(normalizeStrategyCard(row))).toBeCloseTo(172.4)
})

const card = (title: string, monthly_return: number, uses: number, source = 'user') =>
  normalizeStrategyCard({ title, monthly_return, uses, source })

test('the platform comes first, then the return; among equals the number of users decides', () => {
  const cards = [card('a', 9, 1), card('b', 3, 5, 'official'), card('c', 3, 8, 'OFFICIAL'), card('d', 10, 0)]
  const titles = (order: 'asc' | 'desc', key: SortKey = 'comprehensive') =>
    sortStrategies(cards, key, order).map(({ title }) => title)
  expect(titles('desc')).toEqual(['c', 'b', 'd', 'a'])
  // The direction turns the return and the users, but not the platform's lead: b and c stay in
  // front.
  expect(titles('asc')).toEqual(['b', 'c', 'a', 'd'])
  expect(titles('desc', 'uses')).toEqual(['c', 'b', 'a', 'd'])
  // An unknown key ignores "asc": d scores 40 from its return, a only 36 + 0.02, so a comes later.
  expect(compareStrategyItems(cards[0]!, cards[3]!, 'unknown', 'asc')).toBeGreaterThan(0)
})
