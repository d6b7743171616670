/*
 * Checks how the service's replies become day figures, with both API calls replaced by spies that
 * resolve to a given payload. The cases cover which rows count, where the account's worth may
 * stand in a reply, and how sums accumulate.
 */
import { expect, test, vi } from 'vitest'
import { exchangeApi } from '@/api/exchange'
import { strategyApi } from '@/api/strategy'
import { fetchPnl, fetchWorth, runningSums, totalOf } from './figures'

const range = { start: '2026-05-02', end: '2026-05-04' }
const answerPnl = (data: object) =>
  vi.spyOn(strategyApi, 'getMyPnlAnalysis').mockResolvedValue({ code: 0, data })
const answerAssets = (data: object) =>
  vi.spyOn(exchangeApi, 'getWeexAssets').mockResolvedValue({ code: 0, data })

// Text figures become numbers. '0' counts as a figure while '' doesn't, 1 May lies before the
// range, 'May 3' fails the date pattern and a null row is skipped. The rows arrive newest first
// and come out oldest first.
test('only days of the range with a figure count, in their order', async () => {
  const daily_pnls = [
    { date: '2026-05-04', value: '-2.5' },
    { date: '2026-05-03', value: '' },
    { date: '2026-05-02', value: '0' },
    { date: '2026-05-01', value: 100 },
    { date: 'May 3', value: 100 },
    null,
  ]
  answerPnl({ summary: { pnl_today: null, pnl_in_last_7_days: '3' }, daily_pnls })
  const found = await fetchPnl(range)
  expect(found).toMatchObject({ today: null, last7: 3, last30: null })
  expect(found?.days).toEqual([
    { date: '2026-05-02', value: 0 },
    { date: '2026-05-04', value: -2.5 },
  ])
})

// With neither summary nor daily_pnls in the reply the result is null rather than a Pnl full of
// nulls.
test('an answer without figures is none, and no days are no zero', async () => {
  answerPnl({})
  expect(await fetchPnl(range)).toBeNull()
  expect(totalOf([])).toBeNull()
})

const row = { date: '2026-05-03', account_rights: '1200.5' }
// In the second case the outer list has a row but no usable value, so the search must go on to the
// nested list instead of stopping at the first one that isn't empty.
test.each([
  { daily_asset_stats: [row] },
  {
    daily_asset_stats: [{ date: '2026-05-03', value: null }],
    contract_pnl: { analysis: { daily_asset_stats: [row] } },
  },
  { contractPnl: { daily_asset_stats: [row] } },
  { pnl: { analysis: { daily_asset_stats: [row] } } },
])('the worth of the account is found wherever the service puts it: %j', async (data) => {
  answerAssets(data)
  expect(await fetchWorth(range)).toEqual([{ date: '2026-05-03', value: 1200.5 }])
})

test('sums run on from day to day', () => {
  const days = [3, -5, 4].map((value, day) => ({ date: `2026-05-0${day + 2}`, value }))
  expect(runningSums(days).map(({ value }) => value)).toEqual([3, -2, 2])
})
