/*
 * Loads ready-made filter groups from the service and words their facts for the screen. List rows
 * and details go through the same reader, which fills gaps with fallbacks. A detail is read on top
 * of its listed entry, so the list has to be fetched first.
 */
import { fieldsOf } from '@/api/fields'
import { findList, isPlainObject, unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { formatCount } from '@/ui/format'
import { readItem, type FilterItem } from './filterGroups'

/** A ready-made group. */
export interface FilterTemplate {
  id: string
  name: string
  about: string
  category: string
  logic: string
  items: FilterItem[]
  uses: number
}

export const TEMPLATE_CATEGORIES = [
  { value: '', label: '全部' },
  { value: 'general', label: '通用' },
  { value: 'trend', label: '趋势' },
  { value: 'grid', label: '网格' },
  { value: 'reversion', label: '均值回归' },
  { value: 'breakout', label: '突破' },
] as const

/**
 * A code that isn't in the table is shown as it came.
 */
export const categoryLabel = (code: string) =>
  TEMPLATE_CATEGORIES.find(({ value }) => value === code)?.label ?? code

/** How its checks work together, and how many people use it. */
export const templateFacts = ({ logic, uses }: FilterTemplate) =>
  `${$tr('逻辑：{logic}', { logic })} · ${$tr('使用 {count} 次', { count: formatCount(uses) })}`

export async function fetchTemplates(category: string): Promise<FilterTemplate[] | undefined> {
  // Only page 1 is requested, with a size of 50.
  const query = { page: 1, size: 50, category }
  // The arrow function keeps map's index from arriving as `listed`.
  return findList(await strategyApi.getEntryFilterTemplates(query))?.map((row) => readTemplate(row))
}

/** All data of a template. Anything that the reply leaves out is taken from the list. */
export async function fetchTemplate(listed: FilterTemplate): Promise<FilterTemplate | undefined> {
  const data = unwrapData(await strategyApi.getEntryFilterTemplateDetail(listed.id))
  // The template may sit under a key of its own or be the data itself.
  const found = fieldsOf(data).value('template', 'item') ?? data
  return isPlainObject(found) ? readTemplate(found, listed) : undefined
}

function readTemplate(row: unknown, listed?: FilterTemplate): FilterTemplate {
  const field = fieldsOf(row)
  const items = field.value('items')
  // With `||` an empty text falls back too, while `??` keeps a count of 0. An empty `items` array
  // counts as given and replaces the listed items.
  return {
    id: field.id('id') || (listed?.id ?? ''),
    name: $tr(field.line('name')) || (listed?.name ?? ''),
    about: $tr(field.line('description')) || (listed?.about ?? ''),
    category: field.line('category') || (listed?.category ?? ''),
    logic: field.line('group_logic') || (listed?.logic ?? 'ALL'),
    items: Array.isArray(items) ? items.map((item) => readItem(fieldsOf(item))) : (listed?.items ?? []),
    uses: field.number('use_count') ?? listed?.uses ?? 0,
  }
}
