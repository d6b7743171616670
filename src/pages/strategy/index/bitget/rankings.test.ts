/*
 * Checks how a reply of the rankings becomes entries, figures and notes, and what withRecord adds
 * once the strategy's own record is there. Replies are plain objects given straight to the
 * readers, so no request is made.
 */
import { expect, test } from 'vitest'
import { readPlazaStrategy } from '@/bitget/plaza/plazaStrategy'
import { $tr } from '@/locale'
import { readRanking, withRecord } from './rankings'

const labels = [{ name: '稳健' }, { name: '趋势' }]
const secondary = {
  trades: '120',
  win_rate: 61.5,
  max_drawdown_pct: '4',
  profit_factor: '1.9',
  net_return_pct: 80,
}

// The unit decides the format, in upper or lower case: 12.3456 with "PCT" becomes "+12.35%", while
// 61.5 without a unit stays as it is.
test.each([
  ['return_7d', { value: '12.3456', unit: 'PCT' }, '+12.35%', 'up'],
  ['return_3d', { value: -2, unit: 'pct' }, '-2.00%', 'down'],
  ['low_drawdown', { value: '4', unit: 'pct' }, '4.00%', undefined],
  ['win_rate', { value: '61.5' }, '61.5', undefined],
  ['win_rate', null, '--', undefined],
] as const)('the ranking %s shows %j as %s', (name, primary, value, tone) => {
  // The empty second row has no id and must be dropped, which leaves one entry.
  const items = [
    { bg_strategy_id: 'a', rank: '2', symbol: 'btcusdt', timeframe: '15m', labels, primary, secondary },
    {},
  ]
  const { entries } = readRanking(name, { label: 'Figure', items })
  expect(entries).toHaveLength(1)
  expect(entries[0]).toMatchObject({
    rank: 2,
    caption: 'BTC/USDT · 15m · 中风险',
    result: { label: 'Figure', value },
  })
  expect(entries[0]!.result.tone).toBe(tone)
})

// Zero trades is a real count and shows as 0, while missing figures show as "--". Without the
// whole record there are no figures at all.
test.each([
  [secondary, '交易次数 120, 胜率 61.50%, 最大回撤 4.00%, 盈亏比 1.90, 净收益率 +80.00%'],
  [{ trades: 0 }, '交易次数 0, 胜率 --, 最大回撤 --, 盈亏比 --, 净收益率 --'],
  [undefined, ''],
])('besides, with %j, it has the figures "%s"', (its, text) => {
  const { entries } = readRanking('win_rate', { items: [{ bg_strategy_id: 'a', secondary: its }] })
  expect(entries[0]!.figures.map(({ label, value }) => `${$tr(label)} ${value}`).join(', ')).toBe(text)
})

test('a ranking says at which leverage a strategy was tested once its record is there', () => {
  const { entries } = readRanking('return_7d', { items: [{ bg_strategy_id: 'a' }] })
  const record = readPlazaStrategy({ metrics: { backtest: { leverage: 10 } } })
  expect([null, record].map((it) => withRecord(entries[0]!, it).result.note)).toEqual(['', '10x 杠杆回测'])
})

test('a strategy of a ranking is as risky as on its own page: some days say little', () => {
  // Neither the label nor the drawdown of 4 in the row gives the caption a risk. Only the record's
  // 40 does, and it makes it high.
  const row = { bg_strategy_id: 'a', symbol: 'BTCUSDT', timeframe: '15m', labels: [{ name: '低风险' }] }
  const { entries } = readRanking('return_7d', { items: [{ ...row, secondary }] })
  const record = readPlazaStrategy({ ...row, metrics: { highlights: { max_drawdown_pct: 40 } } })
  expect([null, record].map((it) => withRecord(entries[0]!, it).caption)).toEqual([
    'BTC/USDT · 15m',
    'BTC/USDT · 15m · 高风险',
  ])
})

test('a ranking says what it was reckoned from, as far as it is known', () => {
  // Months count from 0, so 2 is March, hence "03-07" below.
  const updated_at_ms = String(new Date(2025, 2, 7, 9, 5).getTime())
  const reply = { window_label: '近 7 天', min_trades: '10', updated_at_ms, basis_note: ' 净收益 ' }
  expect(readRanking('return_7d', reply)).toMatchObject({
    period: '近 7 天',
    notes: ['至少交易 10 次 · 更新于 03-07 09:05', '净收益'],
  })
  // Zeros count as unknown and leave no empty line in the notes.
  expect(readRanking('return_7d', { min_trades: 0, updated_at_ms: 0 })).toMatchObject({
    period: '',
    notes: [],
  })
})
