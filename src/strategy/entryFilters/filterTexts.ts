import { $tr } from '@/locale'
import type { IndicatorCatalogue } from './catalogue'
import { activeGroups, paramsOf, type FilterGroup, type FilterItem, type FilterSet } from './filterGroups'
import { paramsText } from './paramValue'

type Names = Pick<IndicatorCatalogue, 'byCode'> | null

export const nameOfGroup = ({ name }: Pick<FilterGroup, 'name'>) => name || $tr('未命名组')
export const nameOfIndicator = (code: string, names: Names) => names?.byCode.get(code)?.name || code

/** The settings of a check. */
export const summaryOf = (item: FilterItem, names: Names) =>
  paramsText(paramsOf(item), names?.byCode.get(item.indicator)?.params) || $tr('无参数')

/** The active groups as one formula, such as `(A AND NOT B) OR (C OR D)`; if wanted, with the settings of each check. */
export function filterFormula({ groups, relation }: FilterSet, names: Names, withSettings = false): string {
  const textOf = (item: FilterItem) => {
    const name = (item.negate ? 'NOT ' : '') + nameOfIndicator(item.indicator, names)
    return withSettings ? `${name} [${summaryOf(item, names)}]` : name
  }
  const formulas = activeGroups(groups).map(
    ({ items, logic }) => `(${items.map(textOf).join(logic === 'ALL' ? ' AND ' : ' OR ')})`,
  )
  return formulas.join(` ${relation} `)
}
