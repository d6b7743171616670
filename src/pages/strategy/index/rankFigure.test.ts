/*
 * Checks what readRankEntry makes of a ranking row, both before the strategy's record is there and
 * after. The texts expected are those of the Chinese locale.
 */
import { expect, test } from 'vitest'
import { readRankingItem } from '@/strategy/list/rankings'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { readRankEntry } from './rankFigure'

const row = { id: 7, symbol: 'BTCUSDT', timeframe: '5m', leverage: 20, risk_level: 'high', return_3d: 12.5 }

test('a ranking tells the risk at once, and what only the record says once that is there', () => {
  const item = { ...normalizeStrategyCard(row), rank: 1 }
  // The strategy trades at 20x but was tested at 3x: the caption keeps the first, and only the
  // note tells the second.
  const tested = normalizeStrategyCard({ ...row, source: 'official', backtest_config: { leverage: 3 } })
  const shared = normalizeStrategyCard({ ...row, marketplace_access: 'public_free' })
  const shown = [null, tested, shared].map((record) => {
    const { caption, lines, result } = readRankEntry('return_3d', item, record)
    return [caption, lines.join(' / '), result.value, result.note]
  })
  expect(shown).toEqual([
    ['BTC/USDT · 5m · 20x · 高风险', 'BTC/USDT / 20x · 高风险', '+12.50%', ''],
    ['BTC/USDT · 5m · 20x · 高风险', 'BTC/USDT / 20x · 高风险', '+12.50%', '3x 杠杆回测'],
    ['BTC/USDT · 5m · 20x · 高风险 · 社区策略', 'BTC/USDT / 20x · 高风险 · 社区策略', '+12.50%', ''],
  ])
})

test('a row of a ranking leads to its strategy, and counts the trades of the ranking', () => {
  // Both pairs of fields disagree on purpose: strategy_id 9 must win over the row's id 7, and
  // total_trades 4 over trades 900.
  const item = readRankingItem({ ...row, strategy_id: 9, trades: 900, total_trades: 4 })
  const { id, result } = readRankEntry('active_today', item, null)
  expect([id, result.value]).toEqual(['9', '4'])
})
