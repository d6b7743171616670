/*
 * Checks how rows of the service become sorted categories, and which chips and icons follow from
 * them. Only the first test goes through the mocked API; the others use categories made by hand.
 */
import { expect, test, vi } from 'vitest'
import { strategyApi } from '@/api/strategy'
import { applyAppLocale } from '@/locale'
import {
  buildCategoryIcon,
  fetchSquareCategories,
  primaryCategoryCode,
  visiblePrimaries,
  type SquareCategory,
} from './categories'

/**
 * The code differs from the id by its "c", so a lookup that mixes up the two fails.
 */
const category = (id: string, parentId = ''): SquareCategory => {
  return { id, code: `c${id}`, parentId, name: id, description: '', sortOrder: 0 }
}

const named = async () => (await fetchSquareCategories())?.map(({ id, name }) => `${id} ${name}`)

test('categories stand by their place, then by number, each with a name in the language of the app', async () => {
  const rows = [
    { id: 12, code: 'a', name: '网格', name_en: 'Grid', sort_order: 5 },
    { id: 3, code: 'b', name: '', name_en: 'Trend', sort_order: 5 },
    { id: 7, code: ' c ', sort_order: 9, parent_id: 0 },
    { id: 8, code: '  ', name: 'nameless' },
  ]
  vi.spyOn(strategyApi, 'getCategories').mockResolvedValue({ code: 0, data: rows })
  // Place 9 comes before 5, and at 5 the number 3 comes before 12. Category 7 has no name and
  // shows its trimmed code; the row with a blank code is dropped.
  expect(await named()).toEqual(['7 c', '3 Trend', '12 网格'])
  expect((await fetchSquareCategories())?.map(({ parentId }) => parentId)).toEqual(['0', '', ''])
  await applyAppLocale('en')
  // Names are chosen while the rows are read, so the new language needs another fetch. Trend was
  // already the fallback for an empty Chinese name.
  expect(await named()).toEqual(['7 c', '3 Trend', '12 Grid'])
})

test('the chosen category is always among the chips', () => {
  const primaries = Array.from({ length: 9 }, (_, at) => category(String(at + 1)))
  const all = [...primaries, category('91', '9'), category('92', 'gone')]
  const chips = (code: string) => visiblePrimaries(all, code).map(({ id }) => Number(id))
  // c91 belongs to 9, which is beyond the first six and so takes the place of 6. The parent of c92
  // doesn't exist, which counts as no filter.
  expect(chips('c91')).toEqual([1, 2, 3, 4, 5, 9])
  expect(chips('c2')).toEqual([1, 2, 3, 4, 5, 6])
  expect(chips('all')).toEqual([1, 2, 3, 4, 5, 6])
  expect(chips('c92')).toEqual([1, 2, 3, 4, 5, 6])
  expect(['c91', 'c9', 'c92', 'unknown'].map((code) => primaryCategoryCode(all, code))).toEqual([
    'c9',
    'c9',
    'all',
    'all',
  ])
})

// The first pattern that matches wins: mean_grid contains both "mean" and "grid", and the grid's
// comes first.
test.each([
  ['all', '网格', 'menu'],
  ['mean_grid', '', 'dots'],
  ['x', 'Flag', 'flag'],
  ['x', '', 'more'],
])('the category %s "%s" has the icon %s', (code, name, icon) =>
  expect(buildCategoryIcon(code, name)).toBe(icon),
)
