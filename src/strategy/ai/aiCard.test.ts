/*
 * Builds cards from recommendations that differ only in their origin and level, and checks that a
 * level comes from the record or stays empty.
 */
import { expect, test } from 'vitest'
import { recommendedCard } from './aiCard'

/**
 * Every row is laid over these figures. The high leverage and the drawdown are there to tempt a
 * calculation, which must not happen.
 */
const estimated = { name: 'Trend', symbol: 'BTC/USDT', leverage: 20, estimated_max_drawdown: '3.20%' }

test.each([
  ['made by the AI', { source: 'ai_generated' }, ''],
  ['made by the AI, with a level', { source: 'ai_generated', risk_level_override: 'medium' }, 'medium'],
  ['of the library', { source: 'system', strategy_id: 7, risk_level_override: 'low' }, 'low'],
  ['of the library, without its record', { source: 'system', strategy_id: 7 }, ''],
])('a strategy %s has the risk of its record, not that of an estimate', (_name, record, level) => {
  expect(recommendedCard({ ...estimated, ...record }).riskLevel).toBe(level)
})
