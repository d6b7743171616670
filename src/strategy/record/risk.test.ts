/*
 * Runs classifyRiskLevel on single inputs, then whole rows through normalizeStrategyCard in two
 * languages. The cases pin the order of precedence: an explicit override, a high word in hint,
 * level, tags or labels, then the low and medium words of hint and level, then the drawdown. A
 * medium tag or label lifts only a low or unknown result.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeStrategyCard } from './card'
import { classifyRiskLevel } from './risk'

// A drawdown above 15 is high and one above 5 medium, whatever its sign, so "-12.5%" is medium.
// "High win rate" names no risk, so a drawdown of 3 stays low.
test.each([
  [{ riskLevelOverride: ' Medium ', riskHint: '激进', maxDrawdown: 40 }, 'medium'],
  [{ riskHint: '稳健', tags: ['swing', 'high-frequency'] }, 'high'],
  [{ riskLevel: 'LOW_RISK', maxDrawdown: 40 }, 'low'],
  [{ tags: 'trend-following, slow', maxDrawdown: 40 }, 'high'],
  [{ tags: '低频', maxDrawdown: 40 }, 'high'],
  [{ tags: ['低频', '稳健'], maxDrawdown: 3 }, 'medium'],
  [{ tags: '低频', maxDrawdown: 3 }, 'low'],
  [{ tags: '低频' }, ''],
  [{ riskHint: '稳健', tags: '低频' }, 'medium'],
  [{ riskHint: '保守', tags: '稳健', maxDrawdown: 40 }, 'low'],
  [{ labels: [{ name: '保守型' }], maxDrawdown: 12 }, 'medium'],
  [{ labels: [{ name: 'High risk' }, { name: 'High win rate' }], maxDrawdown: 3 }, 'high'],
  [{ labels: [{ name: 'High win rate' }], maxDrawdown: 3 }, 'low'],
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
  // The service's own word comes first. Tags can only raise what the figures say.
  expect(levelOf({ risk_level_override: 'high', tags: '低频' })).toBe('high')
  expect(levelOf({ riskLevelOverride: 'low', tags: ['高频'] })).toBe('low')
  expect(levelOf({ tags: ['趋势', '稳健'], metrics: { max_drawdown: 2 } })).toBe('medium')
  expect(levelOf({ risk_level: 'high_risk', max_drawdown: 2 })).toBe('high')
  expect(levelOf({ max_drawdown: 4 })).toBe('low')
  expect(levelOf({ max_drawdown: 12 })).toBe('medium')
  expect(levelOf({ max_drawdown: '40%' })).toBe('high')
  // Without trades the drawdown of 0 is dropped; otherwise it would read as low.
  expect(levelOf({ metrics: { max_drawdown: 0, total_trades: 0 } })).toBe('')
  // An unknown risk has no label, and is confirmed before a start.
  expect(levelOf({})).toBe('')
  // No word here matches a level, and there is no drawdown to decide.
  expect(levelOf({ risk_hint: 'Ask the author' })).toBe('')
})
