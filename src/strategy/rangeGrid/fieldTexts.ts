import { hasValue, isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'
import { ratioTextToPercent } from '@/ui/decimal'

/**
 * The text for one of the service's words, from one of the range grid's families of texts; the word itself if there is
 * none.
 */
export function rangeGridText(family: string, word: string, unknown = word): string {
  const key = `strategy_range_grid_${family}_${word.toLowerCase()}`
  const text = $tr(key)
  return text === key ? unknown : text
}

/** A setting's value for people to read. */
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
  // Shares are stored as 0.04 for 4%.
  const percent = /_pcts?$/.test(name) ? ratioTextToPercent(String(value)) : null
  return percent === null ? String(value) : `${percent}%`
}

const SPANS = [
  ['days', 86_400_000],
  ['hours', 3_600_000],
  ['minutes', 60_000],
] as const

/** The explanation of a field. The service counts time in milliseconds, so the hint also gives it in larger units. */
export function fieldHint(name: string, typed: unknown): string {
  const hint = rangeGridText('hint', name, '')
  const length = name.endsWith('_ms') ? Number(typed) : 0
  const [span, size] = SPANS.find(([, size]) => length >= size && length % size === 0) ?? []
  return span && size ? $tr(`strategy_range_grid_span_${span}`, { hint, count: length / size }) : hint
}
