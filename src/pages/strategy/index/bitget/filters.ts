import { watch } from 'vue'
import { plazaCatalogue, type PlazaCatalogue } from '@/bitget/plaza/catalogue'
import { foundLabels } from '@/bitget/plaza/foundLabels'
import type { PlazaQuery } from '@/bitget/plaza/plazaStrategy'
import { riskNamed } from '@/strategy/record/risk'
import { riskLevelText } from '@/strategy/risk/riskLabel'
import { useLoaded, type Loaded } from '@/ui/useLoaded'
import { ALL, type SquareCategory } from '../square/categories'

const current = () => buildFilters(plazaCatalogue.answer.value, foundLabels.value)

/**
 * The categories of the plaza with their labels. What its catalogue leaves out, the strategies that are already there
 * name themselves.
 */
export function usePlazaFilters(): Loaded<SquareCategory[]> {
  const filters = useLoaded((how) => plazaCatalogue.get(how).then(current, current))
  watch(foundLabels, () => filters.data && (filters.data = current()))
  return filters
}

/**
 * In the same form as the Square's. The code of a label starts with its category: "trend/breakout". A label without a
 * category stands next to the categories.
 */
export function buildFilters(catalogue: PlazaCatalogue | null, found: PlazaCatalogue): SquareCategory[] {
  const { categories } = catalogue?.categories.length ? catalogue : found
  const { labels } = catalogue?.categories.length && catalogue.labels.length ? catalogue : found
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
