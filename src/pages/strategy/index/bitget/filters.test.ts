/*
 * Checks how buildFilters fills gaps in the plaza's catalogue with labels that fetchPlazaPage has
 * collected in foundLabels. That collection is shared and grows with each page, so the order of
 * the steps matters.
 */
import { expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { readPlazaCatalogue } from '@/bitget/plaza/catalogue'
import { foundLabels } from '@/bitget/plaza/foundLabels'
import { fetchPlazaPage } from '@/bitget/plaza/plazaStrategy'
import { buildFilters } from './filters'

const trend = { code: 'trend', name: '趋势', category_code: 'type', category_name: '策略类型' }
const low = { code: 'low', name: '低风险' }
const listed = { label_categories: [{ id: 1, code: 'holding', name: '持仓周期' }] }
const day = { code: 'day', name: '日内', category_id: 1 }

const filters = (catalogue: object | null) =>
  buildFilters(catalogue && readPlazaCatalogue(catalogue), foundLabels.value).map(
    ({ code, name }) => `${code} ${name}`,
  )

test('what the catalogue leaves out is collected from the strategies, page by page', async () => {
  // Has to come before the first page, while nothing has been collected.
  expect([filters(null), filters({})]).toEqual([[], []])

  const page = vi.spyOn(bitgetApi, 'getStrategyPlaza')
  // The second page repeats a label and the third has none; neither may add an entry.
  for (const labels of [[trend], [low, trend], undefined]) {
    page.mockResolvedValueOnce({ data: { items: [{ bg_strategy_id: 's', labels }] } })
    await fetchPlazaPage({})
  }
  const found = ['type 策略类型', 'type/trend 趋势', '/low 低风险']
  expect([filters(null), filters({})]).toEqual([found, found])
  // Categories alone replace only the categories; the labels are still the collected ones.
  expect(filters(listed)).toEqual(['holding 持仓周期', ...found.slice(1)])
  expect(filters({ ...listed, labels: [day] })).toEqual(['holding 持仓周期', 'holding/day 日内'])
})
