import { fieldsOf } from '@/api/fields'
import { isPlainObject } from '@/api/reply'
import { inOwnLanguage } from '@/api/texts'

/** A coloured label on cards and on the detail page. Its name and description are in the current language. */
export interface StrategyLabel {
  id: string
  code: string
  name: string
  nameEn: string
  description: string
  descriptionEn: string
  color: string
  icon: string
}

/** Leaves out labels that are switched off or have no name. */
export function normalizeLabels(value: unknown): StrategyLabel[] {
  const rows = Array.isArray(value) ? value : []
  return rows.map(readLabel).filter((label) => label !== undefined && label.name !== '') as StrategyLabel[]
}

function readLabel(value: unknown): StrategyLabel | undefined {
  const field = fieldsOf(isPlainObject(value) ? value : { name: value })
  if (field.value('is_active') === false) return undefined
  return {
    id: field.id('id', 'label_id'),
    code: field.text('code'),
    name: field.line(...inOwnLanguage('name'), 'code'),
    nameEn: field.text('name_en'),
    description: field.line(...inOwnLanguage('description'), 'desc', 'summary', 'brief'),
    descriptionEn: field.text('description_en'),
    color: field.line('color'),
    icon: field.line('icon'),
  }
}
