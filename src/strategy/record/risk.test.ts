import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeStrategyCard } from './card'
import { classifyRiskLevel } from './risk'

test.each([
  [{ riskLevelOverride: ' Medium ', riskHint: '激进', maxDrawdown: 40 }, 'medium'],
  [{ riskHint: '稳健', tags: ['swing', 'high-frequency'] }, 'high'],
  [{ riskLevel: 'LOW_RISK', maxDrawdown: 40 }, 'low'],
  [{ tags: 'trend-following, slow', maxDrawdown: 40 }, 'high'],
  [{ maxDrawdown: '-12.5%' }, 'medium'],
  [{ maxDrawdown: 5 }, 'low'],
  [{ maxDrawdown: 0 }, 'low'],
  [{ maxDrawdown: 15.01 }, 'high'],
  [{ maxDrawdown: '--' }, ''],
  [{ maxDrawdown: null }, ''],
  [{}, ''],
])('%j is a risk of "%s"', (strategy, level) => expect(classifyRiskLevel(strategy)).toBe(level))

const levelOf = (row: object) => normalizeStrategyCard(row).riskLevel

test.each(['en', 'zh-Hans'])('a card in %s has the risk of its row', async (locale) => {
  await applyAppLocale(locale)
  // The service's own word comes before the tags, and those before the figures.
  expect(levelOf({ risk_level_override: 'high', tags: '低频' })).toBe('high')
  expect(levelOf({ riskLevelOverride: 'low', tags: ['高频'] })).toBe('low')
  expect(levelOf({ tags: ['趋势', '稳健'], metrics: { max_drawdown: 2 } })).toBe('medium')
  expect(levelOf({ risk_level: 'high_risk', max_drawdown: 2 })).toBe('high')
  expect(levelOf({ max_drawdown: 4 })).toBe('low')
  expect(levelOf({ max_drawdown: 12 })).toBe('medium')
  expect(levelOf({ max_drawdown: '40%' })).toBe('high')
  // An unknown risk has no label, and is confirmed before a start.
  expect(levelOf({})).toBe('')
  expect(levelOf({ risk_hint: 'Ask the author' })).toBe('')
})
