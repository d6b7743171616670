import { plazaCatalogue } from '@/bitget/plaza/catalogue'
import type { PlazaQuery } from '@/bitget/plaza/plazaStrategy'
import { ALL, type SquareCategory } from '../square/categories'

/**
 * The categories of the plaza with their labels, in the form of the Square's. A label's code has that of its category
 * in front: "trend/breakout"; one without a category stands beside them.
 */
export async function fetchPlazaFilters(how: { force: boolean }): Promise<SquareCategory[]> {
  const { categories, labels } = await plazaCatalogue.get(how)
  const both = [
    ...categories.map(({ code, name }) => ({ code, name, parentId: '', description: '' })),
    ...labels.map(({ category, code, name, description }) => {
      return { code: `${category}/${code}`, name, parentId: category, description }
    }),
  ]
  return both.map((it) => ({ ...it, id: it.code, sortOrder: 0 }))
}

/** What the service is asked for when a category or label is chosen. */
export function filterQuery(chosen: string): Pick<PlazaQuery, 'category' | 'label'> {
  if (chosen === ALL) return {}
  const [category, label] = chosen.split('/')
  return { category, label }
}
