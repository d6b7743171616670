import { fieldsOf } from '@/api/fields'
import { hasValue, isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'
import { decimalText } from '@/strategy/settings/decimal'

/** The text of a word of the service in one of the range grid's families of texts; without one the word itself. */
export function rangeGridText(family: string, word: string, unknown = word): string {
  const key = `strategy_range_grid_${family}_${word.toLowerCase()}`
  const text = $tr(key)
  return text === key ? unknown : text
}

/** A setting as people read it. */
export function settingText(name: string, value: unknown): string {
  if (Array.isArray(value)) return value.map((item) => settingText(name, item)).join(' / ') || '--'
  if (typeof value === 'boolean')
    return $tr(value ? 'strategy_index_pages_text138' : 'strategy_index_pages_text139')
  if (isPlainObject(value)) {
    const parts = Object.entries(value).map(
      ([part, its]) => `${rangeGridText('field', part)} ${settingText(part, its)}`,
    )
    return parts.join($tr('strategy_range_grid_separator')) || '--'
  }
  if (!hasValue(value)) return '--'
  // Shares are kept as 0.04 for 4%.
  const share = /_pcts?$/.test(name) ? fieldsOf({ value }).number('value') : null
  return share === null ? String(value) : `${decimalText(share * 100)}%`
}
