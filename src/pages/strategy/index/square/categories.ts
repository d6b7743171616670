import { fieldsOf } from '@/api/fields'
import { findList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { inOwnLanguage } from '@/api/texts'
import type { IconName } from '@/ui/icons'

/** A style of strategies. Subcategories belong to a main category. */
export interface SquareCategory {
  id: string
  code: string
  /** Empty for a main category. */
  parentId: string
  name: string
  description: string
  sortOrder: number
}

/** The code that means no filter. */
export const ALL = 'all'

/** The row of chips has room for this many main categories. */
const MOST_CHIPS = 6

export async function fetchSquareCategories(): Promise<SquareCategory[] | undefined> {
  return findList(await strategyApi.getCategories())
    ?.map(readSquareCategory)
    .filter(({ code }) => code)
    .sort(compareCategories)
}

function readSquareCategory(row: unknown): SquareCategory {
  const field = fieldsOf(row)
  const code = field.line('code')
  return {
    id: field.id('id') || code,
    code,
    parentId: field.id('parent_id'),
    name: field.line(...inOwnLanguage('name')) || code,
    description: field.line(...inOwnLanguage('description')),
    sortOrder: field.number('sort_order') ?? 0,
  }
}

/** The highest rank first; at the same rank the lower id, "9" before "12". */
const compareCategories = (a: SquareCategory, b: SquareCategory) =>
  b.sortOrder - a.sortOrder || a.id.localeCompare(b.id, undefined, { numeric: true })

export const primariesOf = (categories: readonly SquareCategory[]) =>
  categories.filter(({ parentId }) => !parentId)

export const secondariesOf = (categories: readonly SquareCategory[], primary: SquareCategory) =>
  categories.filter(({ parentId }) => parentId === primary.id)

/** The main category that a category is or belongs to; "all" if there is none. */
export function primaryCategoryCode(categories: readonly SquareCategory[], code: string): string {
  const category = categories.find((it) => it.code === code)
  if (!category?.parentId) return category?.code ?? ALL
  return categories.find(({ id }) => id === category.parentId)?.code ?? ALL
}

/** The first six main categories. If the chosen one isn't among them, it takes the last place. */
export function visiblePrimaries(categories: readonly SquareCategory[], chosen: string): SquareCategory[] {
  const primaries = primariesOf(categories)
  const first = primaries.slice(0, MOST_CHIPS)
  const code = primaryCategoryCode(categories, chosen)
  const missing = primaries.slice(MOST_CHIPS).find((it) => it.code === code)
  return missing ? [...first.slice(0, -1), missing] : first
}

/** Matched against code and name, in this order. */
const ICONS: [IconName, RegExp][] = [
  ['dots', /grid|网格/],
  ['trend', /trend|follow|趋势/],
  ['wave', /mean|reversion|均值|回归/],
  ['bolt', /momentum|rocket|动量/],
  ['swap', /reverse|reversal|contrarian|逆势|反转/],
  ['flag', /break|突破|flag/],
  ['shield', /risk|风险/],
  ['candles', /market|行情/],
  ['clock', /period|周期/],
  ['list', /type|类型/],
  ['star', /difficulty|难度/],
]

export function buildCategoryIcon(code: string, name = ''): IconName {
  if (code === ALL) return 'menu'
  const words = `${code} ${name}`.toLowerCase()
  return ICONS.find(([, pattern]) => pattern.test(words))?.[0] ?? 'more'
}
