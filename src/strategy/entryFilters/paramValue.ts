import { readFlag, readNumber } from '@/api/fields'
import { hasValue } from '@/api/reply'
import { $tr } from '@/locale'
import { withClock } from '@/platform/days'
import { formatDecimal } from '@/ui/decimal'
import type { FilterParam } from '@/strategy/settings/filterParam'
import { paramsOf, type FilterItem } from './filterGroups'

/** Parameters as the user types or chooses them, all as texts. */
type ParamTexts = Record<string, string>

const SCHEMA_DECIMALS = 6

const textOf = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value))

/** The initial texts: the stored values, or else the defaults. */
export function startTexts(schema: readonly FilterParam[], params: Record<string, unknown>): ParamTexts {
  return Object.fromEntries(
    schema.map(({ key, type, defaultValue }) => {
      const value = [params[key], defaultValue].find(hasValue)
      const isOn = type === 'bool' && hasValue(value) ? (readFlag(value) ?? true) : value
      return [key, hasValue(isOn) ? textOf(isOn) : '']
    }),
  )
}

export const defaultText = ({ defaultValue }: FilterParam) =>
  hasValue(defaultValue) ? textOf(defaultValue) : ''

/** An empty field means its default. */
export const textIn = (texts: ParamTexts, param: FilterParam) =>
  texts[param.key]?.trim() || defaultText(param)

const isNumber = ({ type }: FilterParam) => type === 'int' || type === 'float'

/**
 * A number within its limits. It is rounded only if the schema names a step. Anything that isn't a number stays as
 * typed.
 */
export function tidyNumber(
  text: string,
  { type, min = -Infinity, max = Infinity, step }: FilterParam,
): string {
  const number = readNumber(text)
  if (number === undefined) return text
  const decimals = type === 'int' ? 0 : formatDecimal(step, SCHEMA_DECIMALS).split('.')[1]?.length
  const rounded = step ? Number(formatDecimal(number, decimals ?? 0)) : number
  return String(Math.min(max, Math.max(min, rounded)))
}

/** What is wrong with a parameter, or "". */
export function paramProblem(param: FilterParam, text: string): string {
  const { type, min = -Infinity, max = Infinity, options } = param
  if (type === 'bool') return ''
  if (!text) return '不能为空'
  if (type === 'time' && !isTimeOfDay(text)) return '格式应为 HH:mm'
  if (type === 'select' && options.length > 0 && !options.some(({ value }) => String(value) === text))
    return '选项无效'
  if (!isNumber(param)) return ''
  const number = readNumber(text)
  if (type === 'int' && !Number.isInteger(number)) return '必须是整数'
  if (number === undefined) return '必须是数字'
  if (number < min) return $tr('不能小于 {min}', { min })
  return number > max ? $tr('不能大于 {max}', { max }) : ''
}

export const isTimeOfDay = (text: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text)

/** The value to store. If the user hasn't changed it, the stored one goes back as it came. */
function valueOf(param: FilterParam, text: string, stored: unknown): unknown {
  if (param.type === 'bool') return text === 'true'
  if (isNumber(param)) return Number(text)
  if (hasValue(stored) && textOf(stored) === text) return stored
  return param.options.find(({ value }) => String(value) === text)?.value ?? text
}

/**
 * The parameters from the sheet, on top of the stored ones. Parameters that aren't in the schema stay, and without any
 * change everything stays.
 */
export function changedParams(
  item: Pick<FilterItem, 'params'> | undefined,
  schema: readonly FilterParam[],
  texts: ParamTexts,
): unknown {
  const stored = item ? paramsOf(item) : {}
  const before = startTexts(schema, stored)
  if (item && schema.every(({ key }) => texts[key] === before[key])) return item.params
  const changed = schema.map((param) => [param.key, valueOf(param, textIn(texts, param), stored[param.key])])
  return { ...stored, ...Object.fromEntries(changed) }
}

/** Such as `周期=14, 阈值=70`. Without a schema, all parameters that there are. */
export function paramsText(params: Record<string, unknown>, schema: readonly FilterParam[] = []): string {
  const known = schema.map(({ key, label, type, options }): [string, unknown] => {
    const value = params[key]
    if (type === 'bool') return [label, readFlag(value) ?? value]
    if (type === 'time' && hasValue(value)) return [label, withClock(textOf(value))]
    return [label, options.find((option) => String(option.value) === String(value))?.label ?? value]
  })
  return (known.length > 0 ? known : Object.entries(params))
    .filter(([, value]) => hasValue(value))
    .map(([name, value]) => `${name}=${wordOf(value)}`)
    .join(', ')
}

const wordOf = (value: unknown) =>
  typeof value === 'boolean'
    ? $tr(value ? 'api_adapters_api_text36' : 'api_adapters_api_text37')
    : textOf(value)
