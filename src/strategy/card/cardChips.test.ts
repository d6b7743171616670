import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeStrategyCard } from './card'
import { aiPillText, buildAllChips, buildCardChips } from './cardChips'
import { getLibraryRunStatusLabel, isUserSharedStrategy } from './cardState'
import { resolveRiskLabel } from '@/strategy/risk/riskLabel'

beforeAll(() => applyAppLocale('en'))

const labels = [{ name: 'Trend', color: '#0c8' }, { name: 'New' }]

test('a card shows three chips at most, those of its state included', () => {
  const card = normalizeStrategyCard({
    max_drawdown: 30,
    labels,
    ai_recommended: true,
    user_run_status: 'active',
  })
  const textsBeside = (...shown: string[]) => buildCardChips(card, shown).map(({ text }) => text)
  expect(textsBeside(getLibraryRunStatusLabel(card), aiPillText(card))).toEqual(['Aggressive'])
  expect(textsBeside()).toEqual(['Aggressive', 'High frequency', 'Trend'])
  expect(textsBeside('', '')).toHaveLength(3)
  expect(textsBeside('a', 'b', 'c')).toEqual([])
})

test('its own page says all of a strategy, each word once', () => {
  const card = normalizeStrategyCard({
    risk_level_override: 'low',
    labels: [{ name: 'Conservative', color: '#0c8' }, ...labels],
    tags: 'New, swing',
  })
  const texts = ['Conservative', 'Low frequency', 'Trend', 'New', 'swing']
  expect(buildAllChips(card).map(({ text }) => text)).toEqual(texts)
  expect(buildAllChips(card)[0]?.color).toBeUndefined()
})

test.each([
  ['风险提示', ['Risk']],
  ['高风险提示', ['Aggressive', 'High frequency']],
  ['trend', []],
])('of a strategy whose risk is unknown, the tag %s gives %j', (tag, texts) => {
  const card = normalizeStrategyCard({ risk_hint: '--', tags: [tag] })
  expect(buildCardChips(card).map(({ text }) => text)).toEqual(texts)
})

test.each(['mid-frequency', 'Mid Frequency', ' MEDIUM_FREQUENCY', '中频'])('%s is explained', (text) => {
  expect(resolveRiskLabel(text)).toMatchObject({
    name: text.trim(),
    description: expect.stringContaining('15m-1H'),
    tone: 'warn',
  })
})

test.each(['high', '保守型', ''])('"%s" is no risk label', (text) =>
  expect(resolveRiskLabel(text)).toBeNull(),
)

test.each([
  [{ source: 'official', marketplace_access: 'public_free' }, false],
  [{ source: 'User', marketplace_status: 'Published' }, true],
  [{ marketplace_access: 'public_invite' }, true],
  [{ marketplace_access: 'private' }, false],
])('%j is shared by a user: %s', (row, shared) =>
  expect(isUserSharedStrategy(normalizeStrategyCard(row))).toBe(shared),
)
