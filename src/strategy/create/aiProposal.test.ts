/*
 * Checks how a reply of the AI and the user's wish become one proposal. What the AI names wins,
 * the wish fills the gaps, and `unmetWish` then lists where the two differ. The replies come with
 * and without an outer `data`, and both must read alike.
 */
import { expect, test } from 'vitest'
import { readAiProposal, unmetWish, type AiWish } from './aiProposal'

/**
 * Named like the field of the reply, so that it can be passed in shorthand. It holds a price
 * alone, which makes one market figure at most.
 */
const market_snapshot = { last_price: 142.5 }
const wish: AiWish = { symbol: 'SOLUSDT', direction: 'short', period: '15m', extra: '' }

test('a proposal reads as advice: what, why, at which risk and with which figures', () => {
  const proposal = readAiProposal(
    {
      data: {
        config: {
          name: 'SOL 顺势',
          description: '均线确认方向',
          tags: '趋势, 稳健',
          symbol: 'SOL/USDT',
          leverage: '5x',
          take_profit_pct: 4,
          stop_loss_pct: 0,
          filters: [{ indicator_code: 'rsi' }],
        },
        reasoning: '波动适中',
        risk_warning: '可能亏损',
        market_snapshot: { last_price: '142.5', change_pct_24h: -1.234, volatility_pct_recent: 0 },
        user_profile: { risk_level: 'low', risk_personality: '稳健型' },
      },
    },
    wish,
  )
  // The tag 稳健 is dropped because it names a risk, and the filters are emptied although the AI
  // sent one. The direction comes from the wish, as the settings have none.
  expect(proposal).toMatchObject({
    name: 'SOL 顺势',
    riskLevel: 'medium',
    tags: ['趋势'],
    summary: '波动适中',
    reasons: ['均线确认方向', '你的交易画像：稳健型'],
    risk: '可能亏损',
    draft: { symbol: 'SOL/USDT', period: '15m', openMode: 'short', filters: [], source: 'ai_generated' },
  })
  // Zeros are known values: a stop loss of 0 reads 无 and a volatility of 0 reads 0.00%. The risk
  // level here is the user's own, not the proposal's "medium".
  expect([...proposal!.figures, ...proposal!.market].map(({ value }) => value)).toEqual([
    '5x',
    '4% / 无',
    '低风险',
    '142.5',
    '-1.23%',
    '0.00%',
  ])
})

test.each([
  [
    { symbol: 'ETHUSDT', timeframe: '4H', position_mode: 'long' },
    'ETH/USDT 4h long',
    'SOL/USDT · 仅做空 · 15m',
  ],
  [{ coin: 'ETH', period: '15m' }, 'ETH/USDT 15m short', 'SOL/USDT'],
  [{ symbol: 'SOL', interval: '1H', position_mode: 'one_way' }, 'SOL/USDT 1h short', '15m'],
  [{ symbol: '', timeframe: null }, 'SOL/USDT 15m short', ''],
])('a proposal with %j is created for %s, and says that "%s" was asked for', (config, created, unmet) => {
  const order = { order_quantity_unit: 'base', order_quantity_value: 0.5 }
  const { draft, market } = readAiProposal({ config: { ...config, ...order }, market_snapshot }, wish)!
  expect([draft.symbol, draft.period, draft.openMode].join(' ')).toBe(created)
  expect(draft.order).toEqual({ mode: 'base', amount: '0.5', percent: '' })
  expect(unmetWish(wish, draft)).toBe(unmet)
  // Nobody knows whether the price is that of another coin.
  expect(market).toHaveLength(created.startsWith('SOL') ? 1 : 0)
})

test('what the AI leaves out is as the user has asked for it, and no figure is made up', () => {
  // A take profit without any stop loss gives no figure, since the two are shown only as a pair.
  expect(readAiProposal({ config: { name: '', take_profit_pct: 4 } }, wish)).toMatchObject({
    name: 'AI SOLUSDT 策略推荐',
    summary: '已根据你的交易对、方向、交易画像和当前行情推荐配置。',
    risk: '',
    figures: [],
    draft: { symbol: 'SOL/USDT', period: '15m', openMode: 'short' },
  })
  expect(readAiProposal({ data: { reasoning: 'none' } }, wish)).toBe(null)
})
