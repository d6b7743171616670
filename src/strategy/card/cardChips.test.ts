import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { isUserSharedStrategy } from '@/strategy/record/cardState'
import { findOwnLabel } from '@/strategy/risk/riskLabel'
import { buildAllChips, buildCardChips } from './cardChips'

beforeAll(() => applyAppLocale('en'))

const labels = [{ name: 'Trend', color: '#0c8' }, { name: 'New' }]

test('a card shows three chips at most, those of its state included, and always its risk', () => {
  const card = normalizeStrategyCard({ max_drawdown: 30, timeframe: '5m', labels })
  const textsBeside = (others?: number) => buildCardChips(card, others).map(({ text }) => text)
  expect(textsBeside()).toEqual(['Aggressive', 'High frequency', 'Trend'])
  expect(textsBeside(2)).toEqual(['Aggressive'])
  expect(textsBeside(3)).toEqual(['Aggressive'])
})

test('its own page says all of a strategy, each word once', () => {
  const card = normalizeStrategyCard({
    risk_level_override: 'low',
    timeframe: '1h',
    labels: [{ name: 'Conservative', color: '#0c8' }, ...labels],
    tags: 'New, swing',
  })
  const texts = ['Conservative', 'Medium frequency', 'Trend', 'New', 'swing']
  expect(buildAllChips(card).map(({ text }) => text)).toEqual(texts)
  expect(buildAllChips(card)[0]?.color).toBeUndefined()
})

test.each([
  ['风险提示', ['Risk']],
  ['高风险提示', ['Aggressive']],
  ['trend', []],
])('of a strategy whose risk is unknown, the tag %s gives %j', (tag, texts) => {
  const card = normalizeStrategyCard({ risk_hint: '--', tags: [tag] })
  expect(buildCardChips(card).map(({ text }) => text)).toEqual(texts)
})

test.each([
  ['1m', 'High frequency'],
  ['15M', 'High frequency'],
  ['30m', 'Medium frequency'],
  ['1H', 'Medium frequency'],
  ['90m', 'Low frequency'],
  ['4h', 'Low frequency'],
  ['1d', 'Low frequency'],
  ['', ''],
  ['tick', ''],
])('candles of "%s" mean "%s", whatever the risk', (timeframe, text) => {
  const card = normalizeStrategyCard({ risk_level_override: 'low', timeframe })
  const [risk, frequency] = buildCardChips(card)
  expect(risk).toMatchObject({ text: 'Conservative', tone: 'up' })
  expect(frequency?.text ?? '').toBe(text)
  expect(frequency?.tone ?? frequency?.label?.tone).toBeUndefined()
})

test.each(['mid-frequency', 'Mid Frequency', ' MEDIUM_FREQUENCY', '中频'])('%s is explained', (text) => {
  const chips = buildAllChips(normalizeStrategyCard({ tags: [text] }))
  expect(chips.at(-1)?.label?.description).toContain('1 hour')
})

test.each(['high', '保守型', ''])('"%s" is no label of the app', (text) =>
  expect(findOwnLabel(text)).toBeUndefined(),
)

test.each([
  [{ source: 'official', marketplace_access: 'public_free' }, false],
  [{ source: 'User', marketplace_status: 'Published' }, true],
  [{ marketplace_access: 'public_invite' }, true],
  [{ marketplace_access: 'private' }, false],
])('%j is shared by a user: %s', (row, shared) =>
  expect(isUserSharedStrategy(normalizeStrategyCard(row))).toBe(shared),
)
