import { plazaCatalogue } from '@/bitget/plaza/catalogue'
import type { PlazaQuery } from '@/bitget/plaza/plazaStrategy'
import { riskNamed } from '@/strategy/record/risk'
import { riskLevelText } from '@/strategy/risk/riskLabel'
import { ALL, type SquareCategory } from '../square/categories'

/**
 * The categories of the plaza with their labels, in the same form as the Square's. The code of a label starts with its
 * category: "trend/breakout". A label without a category stands next to the categories.
 */
export async function fetchPlazaFilters(how: { force: boolean }): Promise<SquareCategory[]> {
  const { categories, labels } = await plazaCatalogue.get(how)
  const both = [
    ...categories.map(({ code, name }) => ({ code, name, parentId: '', description: '' })),
    ...labels.map(({ category, code, name, description }) => {
      // As the cards say it.
      const text = riskLevelText(riskNamed(name)) || name
      return { code: `${category}/${code}`, name: text, parentId: category, description }
    }),
  ]
  return both.map((it) => ({ ...it, id: it.code, sortOrder: 0 }))
}

/** The service's filter for a chosen category or label. */
export function filterQuery(chosen: string): Pick<PlazaQuery, 'category' | 'label'> {
  if (chosen === ALL) return {}
  const [category, label] = chosen.split('/')
  return { category, label }
}
