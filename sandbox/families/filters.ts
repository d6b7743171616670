import { notFound, Refusal, type Call, type Fields } from '../call.ts'
import { FILTER_CATEGORIES, FILTER_TEMPLATES, type Indicator } from '../data/filters.ts'
import { textOf } from '../fields.ts'
import { pageOf } from '../paging.ts'
import { get, post, put } from '../router.ts'
import { ownStrategy } from '../strategies/own.ts'
import { worldState } from '../world.ts'

interface Group extends Fields {
  id: number
  group_name: string
  group_logic: string
  group_order: number
  is_active: boolean
  items: Fields[]
}

interface FilterSet {
  groups: Group[]
  relation: 'AND' | 'OR'
  restricted: string[]
}

/** By strategy. */
const filters = worldState(() => ({ sets: new Map<string, FilterSet>(), lastId: 100 }))

function setOf(call: Call, strategyId: string): FilterSet {
  const { sets } = filters(call.world)
  const known = sets.get(strategyId) ?? { groups: [], relation: 'AND', restricted: [] }
  sets.set(strategyId, known)
  return known
}

const nextId = (call: Call) => (filters(call.world).lastId += 1)

const indicators = new Map(FILTER_CATEGORIES.flatMap((it) => it.indicators).map((it) => [it.code, it]))

const indicatorRow = (call: Call, { code, name, about, params }: Indicator) => ({
  code,
  name: call.say(name),
  description: call.say(about),
  params_schema: params.map((parameter) => ({ ...parameter, name: call.say(parameter.name) })),
})

function categories(call: Call) {
  const { restricted } = setOf(call, ownStrategy(call).id)
  return FILTER_CATEGORIES.map(({ code, indicators: rows }) => ({
    code,
    available: !restricted.includes(code),
    restricted: restricted.includes(code),
    indicators: rows.map((row) => indicatorRow(call, row)),
  }))
}

const groupRows = ({ groups, relation }: FilterSet) => ({ groups, group_relation: relation })

function readItem(call: Call, item: unknown, at: number): Fields {
  const given = (item ?? {}) as Fields
  const code = textOf(given, 'indicator_code')
  if (!indicators.has(code))
    throw new Refusal([`未知指标 ${code}`, `Unknown indicator ${code}`], { code: 422 })
  return {
    id: Number(given.id) || nextId(call),
    indicator_code: code,
    params: given.params ?? {},
    negate: given.negate === true,
    sort_order: at,
  }
}

function saveGroups(call: Call) {
  const set = setOf(call, ownStrategy(call).id)
  if (!Array.isArray(call.body.groups))
    throw new Refusal(['过滤组格式错误', 'groups must be a list'], { code: 422 })
  set.groups = call.body.groups.map((group: Fields, at) => ({
    id: Number(group.id) || nextId(call),
    group_name: textOf(group, 'group_name'),
    group_logic: group.group_logic === 'ANY' ? 'ANY' : 'ALL',
    group_order: at,
    is_active: group.is_active !== false,
    items: (Array.isArray(group.items) ? group.items : []).map((item, i) => readItem(call, item, i)),
  }))
  set.relation = call.body.group_relation === 'OR' ? 'OR' : 'AND'
  return groupRows(set)
}

function saveRestrictions(call: Call) {
  const set = setOf(call, ownStrategy(call).id)
  const codes = Array.isArray(call.body.restricted_categories)
    ? call.body.restricted_categories.map(String)
    : []
  set.restricted = codes.filter((code) => FILTER_CATEGORIES.some((category) => category.code === code))
  return { restricted_categories: set.restricted }
}

const defaultsOf = (code: string) =>
  Object.fromEntries(
    (indicators.get(code)?.params ?? []).map((parameter) => [parameter.key, parameter.default]),
  )

function templateRow(call: Call, at: number) {
  const { category, name, about, logic, items, uses } = FILTER_TEMPLATES[at]
  return {
    id: at + 1,
    name: call.say(name),
    description: call.say(about),
    category,
    group_logic: logic,
    use_count: uses,
    items: items.map((code, i) => ({
      id: i + 1,
      indicator_code: code,
      params: defaultsOf(code),
      negate: false,
    })),
  }
}

function templates(call: Call) {
  const category = call.query.get('category')
  const found = FILTER_TEMPLATES.flatMap((it, at) => (!category || it.category === category ? [at] : []))
  const page = pageOf(call, found)
  return { ...page, items: page.items.map((at) => templateRow(call, at)) }
}

function template(call: Call) {
  const at = Number(call.params.id) - 1
  if (!(at in FILTER_TEMPLATES)) throw notFound(['模板不存在', 'There is no such template'])
  return templateRow(call, at)
}

function applyTemplate(call: Call) {
  const { name, group_logic, items } = template(call)
  const set = setOf(call, ownStrategy(call, textOf(call.body, 'strategy_id')).id)
  set.groups.push({
    id: nextId(call),
    group_name: name,
    group_logic,
    group_order: set.groups.length,
    is_active: true,
    items: items.map((item, i) => ({ ...item, id: nextId(call), sort_order: i })),
  })
  return groupRows(set)
}

const S = '/api/v1/strategies/{id}'

export const filterCalls = [
  get(`${S}/filter-categories`, 'required', categories),
  get(`${S}/filter-groups`, 'required', (call) => groupRows(setOf(call, ownStrategy(call).id))),
  put(`${S}/filter-groups`, 'required', saveGroups),
  get(`${S}/filter-restrictions`, 'required', (call) => ({
    restricted_categories: setOf(call, ownStrategy(call).id).restricted,
  })),
  put(`${S}/filter-restrictions`, 'required', saveRestrictions),
  get('/api/v1/filter-templates/', 'required', templates),
  get('/api/v1/filter-templates/{id}', 'required', template),
  post('/api/v1/filter-templates/{id}/apply', 'required', applyTemplate),
]
