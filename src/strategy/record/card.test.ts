/*
 * Checks how loose rows from the service become cards: which of several sources wins, how texts
 * turn into numbers, and what a missing or unusable value gives. The app's language is state that
 * all these tests share, so it is set to English before the first one, and the tests that switch
 * to Chinese set it back at their end.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeStrategyCard, normalizeStrategyCards } from './card'

// Expected texts such as "Untitled strategy", "Stopped" and "Steady" depend on this.
beforeAll(() => applyAppLocale('en'))

// The win rate is given twice: 55.5 under metrics beats 10 at the top level. The monthly return
// arrives as the text "3.456" and must come out as a number.
test('figures count under metrics first, and are numbers', () => {
  const card = normalizeStrategyCard({
    code: 0,
    data: {
      strategy_id: 7,
      name: 'Night trend',
      win_rate: 10,
      leverage: 10,
      coin: 'eth/usdt',
      timeframe: '15m',
      created_at: '2024-05-01T08:09:05',
      metrics: { win_rate: 55.5, monthlyReturn: '3.456', max_drawdown: -12, annualized_return: 12.5 },
    },
  })
  // The row has no type, so "trend" is found in its name. It has no updated_at either, so that
  // takes the value of created_at.
  expect(card).toMatchObject({
    id: '7',
    title: 'Night trend',
    type: 'trend',
    winRate: 55.5,
    monthlyReturn: 3.456,
    maxDrawdown: -12,
    annualized: 12.5,
    leverage: '10x',
    symbol: 'ETH/USDT',
    period: '15m',
    created_at: '2024-05-01 08:09:05',
    updated_at: '2024-05-01 08:09:05',
  })
})

test('what a row leaves out is unknown, and its texts are in the language of the moment', async () => {
  // Metrics that aren't a record count as empty, so the figures are null rather than 0, and the
  // type falls back to momentum.
  expect(normalizeStrategyCard({ metrics: 'none' })).toMatchObject({
    id: '',
    title: 'Untitled strategy',
    type: 'momentum',
    monthlyReturn: null,
    winRate: null,
    holdingTime: null,
    profitLossRatio: null,
    maxDrawdown: null,
    trades: null,
    uses: null,
    totalRealizedPnl: null,
    leverage: '',
    labels: [],
  })
  // The title is translated while the card is read, so the row has to be read again after the
  // switch.
  await applyAppLocale('zh-Hans')
  expect(normalizeStrategyCard({})).toMatchObject({ title: '未命名策略' })
  await applyAppLocale('en')
})

// Each pair holds a row and just the fields that matter for it, as toMatchObject ignores the
// others. A ratio is the second part divided by the first: "1:2.5" gives 2.5, "2：1" with a
// full-width colon gives 1 / 2 = 0.5, and a first part of 0 gives null. A null leverage in a
// test's settings is dropped before they are laid over the row, so the strategy's 20 still counts
// and gives "20x", while a 3 there replaces it.
test.each([
  [{ profit_loss_ratio: '1:2.5' }, { profitLossRatio: 2.5 }],
  [{ profit_loss_ratio: '2：1' }, { profitLossRatio: 0.5 }],
  [{ profit_loss_ratio: '0:3' }, { profitLossRatio: null }],
  [{ profit_loss_ratio: '150%' }, { profitLossRatio: 150 }],
  [{ profit_loss_ratio: -1 }, { profitLossRatio: null }],
  [{ metrics: { profit_factor: 2 } }, { profitLossRatio: 2 }],
  [{ avg_hold_minutes: 1500 }, { holdingTime: 1500 }],
  [{ holding_time: '3h', avg_hold_minutes: 5 }, { holdingTime: '3h' }],
  [{ holding_time: '--', avg_hold_minutes: 5 }, { holdingTime: 5 }],
  [{ leverage: '20X' }, { leverage: '20x' }],
  [{ leverage: 20 }, { testedLeverage: '' }],
  [{ leverage: 20, backtest_config: { init_cash: 1000, leverage: null } }, { testedLeverage: '20x' }],
  [
    { leverage: 20, backtest_config: '{"leverage":3}' },
    { leverage: '20x', testedLeverage: '3x' },
  ],
  [{ win_rate: '--' }, { winRate: null }],
  [{ win_rate: '61.5 %' }, { winRate: 61.5 }],
  [{ win_rate: '55-60' }, { winRate: '55-60' }],
  [{ type: 'Grid', name: 'trend' }, { type: 'grid' }],
  [{ tags: ['网格', ''] }, { type: 'grid', tags: ['网格'] }],
  [{ tags: 'Trend following， swing' }, { tags: ['Trend following', 'swing'] }],
  [{ tags: '趋势 BTC 1h 稳健' }, { tags: ['趋势', 'BTC 1h', '稳健'] }],
  [
    { ai_recommended: true, recommend_source: 'AI' },
    { isAiRecommended: true, aiRecommendSource: 'ai_generated' },
  ],
  [{ ai_recommended: 1 }, { isAiRecommended: true, aiRecommendSource: 'system' }],
  [{ ai_recommended: false }, { isAiRecommended: undefined, aiRecommendSource: undefined }],
  [
    { runtime: { status: 'running', pid: 3 } },
    { runtime: { status: 'active', status_label: 'Running', pid: 3 } },
  ],
  [{ status: 'INACTIVE' }, { runtime: { status: 'stopped', status_label: 'Stopped' } }],
  [{ runtime: { status_label: '已暂停' } }, { runtime: { status: 'paused', status_label: 'Paused' } }],
  [{ status: 'archived' }, { runtime: { status: '', status_label: '' } }],
  [
    {
      symbol: 'BTC',
      martingale_config: '{"execution_model":"range_grid_v1","symbols":{"BTCUSDT":{},"ETHUSDT":{}}}',
    },
    { isRangeGrid: true, symbol: 'BTCUSDT · ETHUSDT', rangeSymbols: ['BTCUSDT', 'ETHUSDT'] },
  ],
  [
    // Each coin of a range grid has its own leverage, in its tests too.
    {
      martingale_config: { execution_model: 'range_grid_v1', symbols: { BTCUSDT: { leverage: 5 } } },
      backtest_config: { leverage: 3 },
    },
    { leverage: '5x', testedLeverage: '5x' },
  ],
  [
    { forkedFrom: { strategyId: 3, author_name: 'Li' } },
    { forkedFrom: { strategy_id: '3', author_user_id: null, author_name: 'Li' } },
  ],
])('%j is read as %j', (row, fields) => expect(normalizeStrategyCard(row)).toMatchObject(fields))

describe('labels', () => {
  test('are named in the current language; without a name or switched off they are left out', async () => {
    const labels = [
      { label_id: 1, name: '稳健', name_en: 'Steady', description: '说明', color: ' #fff ' },
      { name: 'Off', is_active: false },
      { code: 'hot' },
      ' Plain ',
      '',
      null,
    ]
    // Three of the six entries survive: the one that is switched off, the empty text and null are
    // dropped.
    const [steady, ...others] = normalizeStrategyCard({ labels }).labels
    expect(steady).toMatchObject({
      id: '1',
      name: 'Steady',
      nameEn: 'Steady',
      description: '说明',
      color: '#fff',
    })
    // A label without a name goes by its code, and a plain text is trimmed and becomes the name.
    expect(others.map(({ name }) => name)).toEqual(['hot', 'Plain'])
    // The same raw labels now give name instead of name_en.
    await applyAppLocale('zh-Hans')
    expect(normalizeStrategyCard({ labels }).labels[0]?.name).toBe('稳健')
    await applyAppLocale('en')
  })
})

test('a list reply gives a card for each row, with the pane they are for', () => {
  // The null between the rows is skipped instead of becoming an empty card.
  const cards = normalizeStrategyCards({ data: { items: [{ id: 1 }, null, { id: 2 }] } }, 'official')
  expect(cards.map(({ id, category }) => [id, category])).toEqual([
    ['1', 'official'],
    ['2', 'official'],
  ])
})
