import { expect, test } from 'vitest'
import { readAiProposal, type AiWish } from './aiProposal'

const wish: AiWish = { symbol: 'SOLUSDT', direction: 'short', period: '15m', extra: '' }

test('a proposal reads as advice: what, why, at which risk and with which figures', () => {
  const proposal = readAiProposal(
    {
      data: {
        config: {
          name: 'SOL 顺势',
          description: '均线确认方向',
          tags: '趋势, 稳健',
          symbol: 'BTC/USDT',
          timeframe: '1H',
          position_mode: 'long',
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
  expect(proposal).toMatchObject({
    name: 'SOL 顺势',
    riskLevel: 'medium',
    tags: ['趋势'],
    summary: '波动适中',
    reasons: ['均线确认方向', '你的交易画像：稳健型'],
    risk: '可能亏损',
    // As the user has chosen, not as the AI would have it.
    draft: { symbol: 'SOL/USDT', period: '15m', openMode: 'short', filters: [], source: 'ai_generated' },
  })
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
  ['SOL/USDT', { mode: 'base', amount: '0.5', percent: '' }],
  [undefined, { mode: 'base', amount: '0.5', percent: '' }],
  ['BTC/USDT', undefined],
])('half a coin of %s is proposed as %j', (symbol, order) => {
  const config = { symbol, order_quantity_unit: 'base', order_quantity_value: 0.5 }
  expect(readAiProposal({ config }, wish)?.draft.order).toEqual(order)
})

test('what the AI leaves out is as the user has asked for it, and no figure is made up', () => {
  expect(readAiProposal({ config: { name: '', take_profit_pct: 4 } }, wish)).toMatchObject({
    name: 'AI SOLUSDT 策略推荐',
    summary: '已根据你的交易对、方向、交易画像和当前行情推荐配置。',
    risk: '',
    figures: [],
    draft: { symbol: 'SOL/USDT', period: '15m', openMode: 'short' },
  })
  expect(readAiProposal({ data: { reasoning: 'none' } }, wish)).toBe(null)
})
