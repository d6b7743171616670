import { fieldsOf, readNumber } from '@/api/fields'
import { $tr } from '@/locale'

type FilterParamType = 'bool' | 'float' | 'int' | 'select' | 'string' | 'time'

/** A parameter of one of the service's filters, such as the length of an average. */
export interface FilterParam {
  key: string
  label: string
  type: FilterParamType
  defaultValue: unknown
  min?: number
  max?: number
  /** Only set if the service names one. */
  step?: number
  unit: string
  options: { label: string; value: unknown }[]
}

const TYPES: Record<string, FilterParamType> = {
  bool: 'bool',
  boolean: 'bool',
  float: 'float',
  number: 'float',
  digit: 'float',
  decimal: 'float',
  int: 'int',
  select: 'select',
  string: 'string',
  text: 'string',
  time: 'time',
}

/** A row without a key is useless. `otherwise` replaces a missing or unknown type. */
export function readFilterParams(rows: unknown[], otherwise: FilterParamType = 'string'): FilterParam[] {
  return rows.flatMap((row) => {
    const field = fieldsOf(row)
    const key = field.line('key')
    if (!key) return []
    const step = readNumber(field.value('step')) ?? 0
    return [
      {
        key,
        label: $tr(field.line('name', 'label') || key),
        type: TYPES[field.line('type').toLowerCase()] ?? otherwise,
        defaultValue: field.value('default', 'default_value'),
        min: readNumber(field.value('min')),
        max: readNumber(field.value('max')),
        step: step > 0 ? step : undefined,
        unit: field.line('unit'),
        options: field.list('options').map(readOption),
      },
    ]
  })
}

function readOption(row: unknown): FilterParam['options'][number] {
  const field = fieldsOf(row)
  const value = field.value('value')
  return { label: $tr(field.line('label') || String(value)), value }
}
