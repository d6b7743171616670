/*
 * Checks which chips a strategy gets, from raw service rows that are normalized first. Cards take
 * risk, frequency and labels up to a limit, while the strategy's own page adds the tags and has no
 * limit. Words that merely name a risk must not show beside the risk chip. The last test covers
 * which strategies count as shared by a user.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { isUserSharedStrategy } from '@/strategy/record/cardState'
import { buildAllChips, buildCardChips } from './cardChips'

// The expected texts are English, so the locale must be set before any chip is built.
beforeAll(() => applyAppLocale('en'))

const labels = [{ name: 'Trend', color: '#0c8' }, { name: 'New' }]

test('a card shows three chips at most, those of its state included, and always its risk', () => {
  const card = normalizeStrategyCard({ max_drawdown: 30, timeframe: '5m', labels })
  const textsBeside = (others?: number) => buildCardChips(card, others).map(({ text }) => text)
  expect(textsBeside()).toEqual(['High risk', 'High frequency', 'Trend'])
  expect(textsBeside(2)).toEqual(['High risk'])
  // 3 - 3 leaves no room, but the count is raised to 1, which keeps the risk.
  expect(textsBeside(3)).toEqual(['High risk'])
})

test('its own page says all of a strategy, each word once, and only one risk', () => {
  // 'Conservative', 'High risk', '稳健' and 'stable' all name a risk and are dropped, whatever level
  // they name. The tag 'New' repeats a label, so just 'swing' is left of the tags.
  const card = normalizeStrategyCard({
    risk_level_override: 'low',
    timeframe: '1h',
    labels: [{ name: 'Conservative', color: '#0c8' }, { name: 'High risk' }, ...labels],
    tags: 'New, 稳健, stable, swing',
  })
  const texts = ['Low risk', 'Medium frequency', 'Trend', 'New', 'swing']
  expect(buildAllChips(card).map(({ text }) => text)).toEqual(texts)
  expect(buildAllChips(card)[0]?.label?.description).toContain('usually small')
})

// Of two labels that name different risks, the higher one counts. A name that merely contains such
// a word, like 'Stablecoins', stays an ordinary label.
test.each([
  [{ risk_hint: '--', tags: ['风险提示'] }, []],
  [{ tags: ['高风险提示'] }, ['High risk']],
  [{ labels: [{ name: '稳健型' }, { name: 'aggressive' }, { name: 'New' }] }, ['High risk', 'New']],
  [{ labels: [{ name: 'Stablecoins' }, { name: 'Risk parity' }] }, ['Stablecoins', 'Risk parity']],
])('without a level or a drawdown, %j shows as %j', (row, texts) =>
  expect(buildCardChips(normalizeStrategyCard(row)).map(({ text }) => text)).toEqual(texts),
)

// The limits belong to the faster group: 15m is still high and 1h still medium, while 90m is low.
// An unreadable period gives an empty text, and so no chip.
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
  expect(risk).toMatchObject({ text: 'Low risk', tone: 'up' })
  expect(frequency?.text ?? '').toBe(text)
  expect(frequency?.tone ?? frequency?.label?.tone).toBeUndefined()
})

test.each(['mid-frequency', 'Mid Frequency', ' MEDIUM_FREQUENCY', '中频'])('%s is explained', (text) => {
  const chips = buildAllChips(normalizeStrategyCard({ tags: [text] }))
  // Tags come after risk, frequency and labels, so the tag is the last chip.
  expect(chips.at(-1)?.label?.description).toContain('1 hour')
})

test.each([
  [{ source: 'official', marketplace_access: 'public_free' }, false],
  [{ source: 'User', marketplace_status: 'Published' }, true],
  [{ marketplace_access: 'public_invite' }, true],
  [{ marketplace_access: 'private' }, false],
])('%j is shared by a user: %s', (row, shared) =>
  expect(isUserSharedStrategy(normalizeStrategyCard(row))).toBe(shared),
)
