/*
 * Turns the service's filter categories into a catalogue with two views of the same indicator
 * objects: a list by category for display and a map by code for lookup. Rows are read field by
 * field, and a missing label or name falls back to the code, so an unfamiliar category still shows
 * up.
 */
import { fieldsOf } from '@/api/fields'
import { findList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { readFilterParams, type FilterParam } from '@/strategy/settings/filterParam'

/** A condition that a filter can check. */
export interface Indicator {
  code: string
  name: string
  about: string
  params: FilterParam[]
}

export interface IndicatorCategory {
  code: string
  label: string
  /** The strategy's author has switched it off. */
  isRestricted: boolean
  indicators: Indicator[]
}

/** Everything that a strategy's filters can be made of. */
export interface IndicatorCatalogue {
  categories: IndicatorCategory[]
  /**
   * If two categories list the same code, both keep their entry, but the map holds the later one.
   */
  byCode: ReadonlyMap<string, Indicator>
}

const CATEGORY_LABELS: Record<string, string> = {
  trend: '趋势',
  momentum: '动量',
  volatility: '波动率',
  volume: '成交量',
  price: '价格',
  risk: '风控',
  session: '时段',
}

export async function fetchIndicators(strategyId: string): Promise<IndicatorCatalogue | undefined> {
  const categories = findList(await strategyApi.getFilterCategories(strategyId))?.map(readCategory)
  // Without a list in the reply there is no catalogue, whereas an empty list gives an empty one.
  if (!categories) return undefined
  const indicators = categories.flatMap((category) => category.indicators)
  return { categories, byCode: new Map(indicators.map((indicator) => [indicator.code, indicator])) }
}

/**
 * Only an explicit `false` in `available` restricts a category; a reply without that field
 * doesn't.
 */
function readCategory(row: unknown): IndicatorCategory {
  const field = fieldsOf(row)
  const code = field.line('code')
  return {
    code,
    label: CATEGORY_LABELS[code] ?? code,
    isRestricted: field.value('available') === false || field.flag('restricted'),
    indicators: field.list('indicators').map(readIndicator),
  }
}

function readIndicator(row: unknown): Indicator {
  const field = fieldsOf(row)
  const code = field.line('code')
  return {
    code,
    name: $tr(field.line('name') || code),
    about: $tr(field.line('description')),
    params: readFilterParams(field.list('params_schema')),
  }
}
