/*
 * Follows records of the plaza from the service's raw form to what a card shows: figures, risk,
 * pages and explained labels. Most tests feed a literal record to `readPlazaStrategy` and check
 * the result or pass it on to the figures; those for pages and the catalogue replace one API
 * method with a spy. Expected texts are Chinese until the last test changes the language of the
 * app.
 */
import { expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { $tr, applyAppLocale } from '@/locale'
import { explainLabel, plazaCatalogue } from './catalogue'
import { buildHighlights, resultOf } from './highlights'
import { fetchPlazaPage, readPlazaStrategy } from './plazaStrategy'

/**
 * Labels of figures are translation keys, so they are translated here before comparing.
 */
const text = ({ label, value }: { label: string; value: string }) => `${$tr(label)} ${value}`
const withFigures = (highlights: object) => readPlazaStrategy({ metrics: { highlights } })

// Unknown figures vanish from the list, but the big figure stays as "--". A loss counts as known,
// so -3.456 isn't passed over for the gross 9. The states are matched despite capitals and, for
// the profit factor, spaces around them.
test.each([
  [{}, '净收益率 --', []],
  [{ net_of_fees_return_pct: '-3.456', gross_return_pct: 9 }, '净收益率 -3.46%', []],
  [{ display_return_pct: null, gross_return_pct: '12.5' }, '毛收益率 +12.50%', []],
  [{ win_rate: '0', total_trades: '0' }, '净收益率 --', ['胜率 暂无成交', '总交易次数 0']],
  [
    { win_rate: '55.128', max_drawdown: 3.4567, profit_factor_state: ' INFINITE ', total_trades: 1204 },
    '净收益率 --',
    ['胜率 55.13%', '盈亏比 ∞', '最大回撤 3.46', '总交易次数 1,204'],
  ],
  [
    { max_drawdown_pct: '0.00', max_drawdown_pct_state: 'Zero', avg_hold_minutes: '90', short_ratio: 40 },
    '净收益率 --',
    ['最大回撤 0.00%', '平均持仓 1时30分', '做空占比 40.00%'],
  ],
])('a card with %j shows what is known', (highlights, result, figures) => {
  const strategy = withFigures(highlights)
  expect(text(resultOf(strategy))).toBe(result)
  // Figures follow this order, not that of the fields in the record.
  const names = ['winRate', 'profitFactor', 'maxDrawdown', 'totalTrades', 'avgHold', 'shortRatio'] as const
  expect(buildHighlights(strategy, [...names]).map(text)).toEqual(figures)
})

test('a return says in how many days it was made, and at which leverage', () => {
  // From 3 October to 1 January is 28 + 1 + 30 + 31 = 90 days.
  const days = { bar_from_utc: '2026-10-03T00:00:00Z', bar_to_utc: '2027-01-01T00:00:00Z' }
  const backtest = { ...days, leverage: '10.00' }
  const metrics = { highlights: { net_of_fees_return_pct: 80.4 }, backtest }
  const result = resultOf(readPlazaStrategy({ metrics }))
  expect([text(result), result.note]).toEqual(['90天净收益率 +80.40%', '10x 杠杆回测'])
  // Results of live trading ignore the backtest next to them, so its leverage must not show up in
  // the note.
  expect(resultOf(readPlazaStrategy({ metrics: { ...metrics, source: 'bg_live' } })).note).toBe('')
})

// A drawdown of 40 outweighs a conservative label, while at 3 the label decides between low and
// medium. An infinite one counts as 100. Without trades or without a percentage the level stays
// empty, whatever the labels say.
test.each([
  [{ max_drawdown_pct: '40' }, ['Conservative'], 'high'],
  [{ max_drawdown_pct: 3 }, ['Conservative'], 'low'],
  [{ max_drawdown_pct: 3 }, ['稳健'], 'medium'],
  [{ max_drawdown_pct: null, max_drawdown_pct_state: 'infinite' }, [], 'high'],
  [{ max_drawdown_pct: 0, total_trades: '0' }, ['低风险'], ''],
  // An amount of money.
  [{ max_drawdown: 3 }, ['低风险'], ''],
])('with %j, the labels %j mean a risk of "%s"', (highlights, names, level) => {
  const labels = names.map((name) => ({ name }))
  expect(readPlazaStrategy({ labels, metrics: { highlights } }).riskLevel).toBe(level)
})

test('a page of the plaza has a total only where the service names one', async () => {
  const ask = vi.spyOn(bitgetApi, 'getStrategyPlaza')
  // The second row can't be opened without an id and must not reach the list.
  const rows = [{ bg_strategy_id: 'a' }, { name: 'without an id' }]
  const ids = async (reply: unknown) => {
    ask.mockResolvedValueOnce(reply)
    const page = await fetchPlazaPage({})
    return [page.rows?.map(({ id }) => id), page.total, page.hasMore]
  }
  // A total may come as text, "45", and is read as a number.
  expect(await ids({ data: { items: rows, has_more: true, total: '45' } })).toEqual([['a'], 45, true])
  expect(await ids({ data: { items: rows, total: null } })).toEqual([['a'], null, false])
  expect(await ids({ data: rows })).toEqual([['a'], null, false])
  expect(await ids({ result: { items: rows, has_more: true, total: 45 } })).toEqual([['a'], 45, true])
  // A reply without a list has null rows, unlike an empty page; `?.` turns that null into
  // undefined here.
  expect(await ids({ data: { message: 'busy' } })).toEqual([undefined, null, false])
})

test('the catalogue explains a label whatever the case of its code, in the language of the app', async () => {
  // The category's id is the text "7" and the label's is the number 7, yet they must match. The
  // category without a code and the inactive label are left out; a null category becomes "".
  const reply = {
    label_categories: [{ id: '7', code: 'Risk', name: '风险', name_en: 'Risk' }, { id: 8 }],
    labels: [
      { code: 'LOW', name: '低风险', category_id: 7, description: '回撤小', description_en: 'Small losses' },
      { code: 'new', name: '新', category_id: null },
      { code: 'old', name: '旧', category_id: 7, is_active: false },
    ],
  }
  vi.spyOn(bitgetApi, 'getStrategyPlazaCatalog').mockResolvedValue({ data: reply })
  // `explainLabel` only looks at the answer already held, so the catalogue has to be loaded first.
  const { labels } = await plazaCatalogue.get()
  expect(labels.map(({ code, category }) => `${category}/${code}`)).toEqual(['Risk/LOW', '/new'])
  const [label] = readPlazaStrategy({ labels: [{ code: 'low', name: 'Low' }] }).labels
  expect(explainLabel(label!).description).toBe('回撤小')
  await applyAppLocale('en')
  // The held texts are in the language they were read in, so the change has to lead to a new
  // answer.
  await plazaCatalogue.get()
  expect(explainLabel(label!).description).toBe('Small losses')
})
