import { fieldsOf, readJson, toWireId, type Fields } from '@/api/fields'
import { hasValue, isPlainObject } from '@/api/reply'
import { $tr } from '@/locale'
import { readFilterParams, type FilterParam } from './filterParam'

/** A condition that a strategy's entries must meet: a preset of the service, a template or the user's own. */
export interface StrategyFilter {
  /** Identifies the filter within the app. Only `remoteId` means anything to the service. */
  id: string
  remoteId?: string
  templateId?: string
  basePresetId?: string
  source: 'custom' | 'template' | 'preset'
  name: string
  description: string
  symbol: string
  period: string
  exchange: string
  params: Record<string, unknown>
  /** Such as `fast=5，slow=20`. */
  paramsText: string
  paramSchema: FilterParam[]
  /** "" for a filter that the service runs by its parameters. */
  code: string
}

const DEFAULT_NAMES = {
  custom: 'api_adapters_api_text41',
  preset: 'api_adapters_api_text21',
  template: 'api_adapters_api_text22',
}

/** Reads a list of filters or its JSON text. Anything else is an empty list. */
export function normalizeFilters(value: unknown): StrategyFilter[] {
  const rows = readJson(value)
  return Array.isArray(rows)
    ? rows.flatMap((row, index) => (isPlainObject(row) ? [readFilter(row, index)] : []))
    : []
}

function readFilter(row: unknown, index: number): StrategyFilter {
  const field = fieldsOf(row)
  const kind = field.line('source', 'type').toLowerCase()
  const source = kind === 'custom' || kind === 'template' ? kind : 'preset'
  const remoteId = field.id('remote_id', 'filter_id', 'preset_id', 'custom_id', 'id') || undefined
  const params = field.record('params')
  const paramSchema = readFilterParams(field.list('param_schema'), 'int')
  const text = paramsText(params, paramSchema)
  const scope = {
    exchange: field.line('exchange') || 'WEEX',
    symbol: field.line('symbol', 'coin'),
    period: field.line('period', 'timeframe', 'interval'),
  }
  return {
    id: field.id('local_id') || `${source}-${remoteId ?? `${index}-${Date.now()}`}`,
    remoteId,
    templateId: field.id('template_id') || undefined,
    basePresetId: field.id('base_preset_id') || undefined,
    source,
    name: $tr(field.line('name', 'title', 'label') || DEFAULT_NAMES[source]),
    description: field.line('description', 'desc', 'summary') || filterSummary(text, scope),
    ...scope,
    params,
    paramsText: text,
    paramSchema,
    code: codeOf(field),
  }
}

/** In earlier versions, filters without a code have their parameters' text here. */
function codeOf(field: Fields): string {
  const code = field.text('code', 'strategy_code')
  return code === field.text('params_text') ? '' : code
}

/** With a schema, its labels and defaults are used; without one, all parameters that there are. */
function paramsText(params: Record<string, unknown>, schema: FilterParam[]): string {
  const pairs = schema.length
    ? schema
        .map(({ key, label, defaultValue }) => [label, hasValue(params[key]) ? params[key] : defaultValue])
        .filter(([, value]) => hasValue(value))
    : Object.entries(params)
  return pairs.map(([name, value]) => `${name}=${paramValueText(value)}`).join('，')
}

function paramValueText(value: unknown): string {
  if (typeof value === 'boolean') return $tr(value ? 'api_adapters_api_text36' : 'api_adapters_api_text37')
  return hasValue(value) ? String(value) : '--'
}

/** Such as `WEEX / BTC/USDT / 15m · Params: fast=5，slow=20`. */
function filterSummary(
  paramsText: string,
  { exchange, symbol, period }: Pick<StrategyFilter, 'exchange' | 'symbol' | 'period'>,
): string {
  const scope = [exchange, symbol, period].filter(Boolean).join(' / ')
  const params = paramsText && $tr('api_adapters_api_text19', { paramsText })
  return [scope, params].filter(Boolean).join(' · ')
}

/**
 * The service stores their types and ids. Filters that it doesn't know yet are left out, because their ids are the
 * app's own.
 */
export function serializeFilters(filters: StrategyFilter[]): string {
  const saved = filters.filter(({ remoteId }) => remoteId && !/^(template|custom|preset)-/.test(remoteId))
  return JSON.stringify(
    saved.map(({ source, remoteId }) => ({
      type: source === 'custom' ? 'custom' : 'preset',
      id: toWireId(remoteId),
    })),
  )
}
