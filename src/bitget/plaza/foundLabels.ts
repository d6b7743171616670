/*
 * Collects labels and their categories from strategy records as they are loaded, and publishes
 * them in the form of a catalogue. The two maps live as long as the module and grow with
 * `noteLabels`; their codes as keys keep duplicates out, with the latest text winning.
 */
import { shallowReadonly, shallowRef } from 'vue'
import { fieldsOf } from '@/api/fields'
import { inOwnLanguage } from '@/api/texts'
import { normalizeLabels } from '@/strategy/record/label'
import type { PlazaCatalogue } from './catalogue'

const categories = new Map<string, PlazaCatalogue['categories'][number]>()
const labels = new Map<string, PlazaCatalogue['labels'][number]>()
const found = shallowRef<PlazaCatalogue>({ categories: [], labels: [] })

/** The categories and labels of all strategies that were loaded, for a service whose catalogue has none. */
export const foundLabels = shallowReadonly(found)

export function noteLabels(strategies: readonly unknown[]): void {
  for (const row of strategies.flatMap((strategy) => fieldsOf(strategy).list('labels'))) {
    const field = fieldsOf(row)
    const category = field.line('category_code')
    if (category) {
      const name = field.line(...inOwnLanguage('category_name')) || category
      categories.set(category, { code: category, name })
    }
    for (const label of normalizeLabels([row])) if (label.code) labels.set(label.code, { ...label, category })
  }
  // A shallow ref notices only a new value, so changing the maps alone would update no screen.
  found.value = { categories: [...categories.values()], labels: [...labels.values()] }
}
