/*
 * Answers the calls that read and change the filters of a strategy, and lists the templates that
 * can be added to them. The handlers resolve the caller's strategy with `ownStrategy` and then
 * work on its one `FilterSet`, which `setOf` keeps per world and fills from samples on first use.
 * What a client sends passes through `readGroup` and `readItem`, which throw a `Refusal` before
 * anything in the set is replaced. Samples and templates are turned into the same stored shape by
 * `groupOf` and `itemsOf`.
 */
import { notFound, Refusal, type Call, type Fields, type Text } from '../call.ts'
import {
  FILTER_CATEGORIES,
  FILTER_TEMPLATES,
  SAMPLE_FILTERS,
  SAMPLE_RESTRICTIONS,
  type Indicator,
  type Parameter,
  type SampleGroup,
} from '../data/filters.ts'
import { textOf } from '../fields.ts'
import { pageOf } from '../paging.ts'
import { get, post, put } from '../router.ts'
import { ownStrategy, type OwnStrategy } from '../strategies/own.ts'
import { worldState } from '../world.ts'

/**
 * The base `Fields` lets an item carry further keys such as `params`, `negate` and `sort_order`.
 * Only the two named here are relied on by type.
 */
interface Item extends Fields {
  id: number
  indicator_code: string
}

interface Group extends Fields {
  id: number
  items: Item[]
}

/**
 * `relation` joins the groups with each other, while the `group_logic` of a group joins the items
 * inside it. `restricted` has category codes, not indicator codes.
 */
interface FilterSet {
  groups: Group[]
  relation: 'AND' | 'OR'
  restricted: string[]
}

/** By strategy. */
const filters = worldState(() => ({ sets: new Map<string, FilterSet>(), lastId: 100 }))

/**
 * Returns the stored object itself, so handlers save by assigning to its fields. `restricted` may
 * be the very array in `SAMPLE_RESTRICTIONS`: replace it, as `saveRestrictions` does, because
 * changing it in place would alter the sample for other strategies too. `groups` is a new array
 * and may be pushed to.
 */
function setOf(call: Call, { id, templateId }: OwnStrategy): FilterSet {
  const { sets } = filters(call.world)
  let set = sets.get(id)
  if (!set) {
    const samples = SAMPLE_FILTERS[templateId ?? ''] ?? []
    const groups = samples.map((sample, at) => groupOf(call, sample, at))
    set = { groups, relation: 'AND', restricted: SAMPLE_RESTRICTIONS[templateId ?? ''] ?? [] }
    sets.set(id, set)
  }
  return set
}

/**
 * One counter serves groups and items of all strategies in a world. It starts at 100, so the first
 * id is 101.
 */
const nextId = (call: Call) => (filters(call.world).lastId += 1)

const indicators = new Map(FILTER_CATEGORIES.flatMap((it) => it.indicators).map((it) => [it.code, it]))
/**
 * Gives an empty string for a code that is in no category; `readItem` asks only after it has found
 * the indicator.
 */
const categoryOf = (code: string) =>
  FILTER_CATEGORIES.find((category) => category.indicators.some((it) => it.code === code))?.code ?? ''

const refuse = (complaint: Text) => new Refusal(complaint, { code: 422 })

/**
 * The spread keeps the key, type and bounds of a parameter, and the lines after it replace just
 * the texts with the caller's language.
 */
const indicatorRow = (call: Call, { code, name, about, params }: Indicator) => ({
  code,
  name: call.say(name),
  description: call.say(about),
  params_schema: params.map((parameter) => ({
    ...parameter,
    name: call.say(parameter.name),
    options: parameter.options?.map(({ label, value }) => ({ label: call.say(label), value })),
  })),
})

function categories(call: Call) {
  const { restricted } = setOf(call, ownStrategy(call))
  return FILTER_CATEGORIES.map(({ code, indicators: rows }) => ({
    code,
    available: !restricted.includes(code),
    restricted: restricted.includes(code),
    indicators: rows.map((row) => indicatorRow(call, row)),
  }))
}

/** The list is left out if it has no rows. */
const groupRows = ({ groups, relation }: FilterSet) => ({
  ...(groups.length > 0 && { groups }),
  group_relation: relation,
})

/**
 * A missing bound counts as infinite. Selects compare strictly, so the string "1" doesn't match an
 * option with the number 1. Times need two digits each: "09:30" fits, "9:30" and "24:00" don't.
 * For an `int`, 2.5 fails because 2.5 % 1 is 0.5.
 */
function fits({ type, min = -Infinity, max = Infinity, options }: Parameter, value: unknown): boolean {
  if (type === 'select') return options?.some((option) => option.value === value) === true
  if (type === 'time') return /^([01]\d|2[0-3]):[0-5]\d$/.test(String(value))
  return typeof value === 'number' && value >= min && value <= max && (type !== 'int' || value % 1 === 0)
}

function readItem(call: Call, { restricted, groups }: FilterSet, given: Fields, at: number): Item {
  const code = textOf(given, 'indicator_code')
  const indicator = indicators.get(code)
  if (!indicator) throw refuse([`未知指标 ${code}`, `Unknown indicator ${code}`])
  // `groups` still has the state before the save, so an indicator that was in use when its
  // category became restricted can be saved again, but not added anew.
  const isKept = groups.some(({ items }) => items.some((item) => item.indicator_code === code))
  if (restricted.includes(categoryOf(code)) && !isKept)
    throw refuse([
      `策略作者已禁用「${indicator.name[0]}」`,
      `The author has switched off "${indicator.name[1]}"`,
    ])
  const params = (given.params ?? {}) as Fields
  // Parameters that were left out pass, since only keys present in `params` are checked.
  const wrong = indicator.params.find(
    ({ key, ...rest }) => key in params && !fits({ key, ...rest }, params[key]),
  )
  if (wrong)
    throw refuse([
      `「${indicator.name[0]}」的${wrong.name[0]}无效`,
      `"${wrong.name[1]}" of "${indicator.name[1]}" is out of range`,
    ])
  // A missing, zero or non-numeric id makes `Number(given.id)` falsy, and the item gets a new one.
  // The order comes from the position in the list, not from the client.
  return {
    id: Number(given.id) || nextId(call),
    indicator_code: code,
    params,
    negate: given.negate === true,
    sort_order: at,
  }
}

function readGroup(call: Call, set: FilterSet, given: Fields, at: number): Group {
  const name = textOf(given, 'group_name')
  if (!name) throw refuse(['筛选器组需要名称', 'A filter group needs a name'])
  if (given.group_logic !== 'ALL' && given.group_logic !== 'ANY')
    throw refuse(['组内逻辑只能是 ALL 或 ANY', 'The logic of a group is ALL or ANY'])
  const items = Array.isArray(given.items) ? given.items : []
  // Only an explicit `false` switches a group off. An inactive group may be empty.
  const isActive = given.is_active !== false
  if (isActive && items.length === 0)
    throw refuse(['启用中的筛选器组至少需要一个指标', 'An active filter group needs an indicator'])
  return {
    id: Number(given.id) || nextId(call),
    group_name: name,
    group_logic: given.group_logic,
    group_order: at,
    is_active: isActive,
    items: items.map((item: Fields, place) => readItem(call, set, item, place)),
  }
}

/** Saves all groups or none: after a refusal, the previous groups remain. */
function saveGroups(call: Call) {
  const set = setOf(call, ownStrategy(call))
  if (!Array.isArray(call.body.groups)) throw refuse(['过滤组格式错误', 'groups must be a list'])
  // The assignment runs after the last group was read. `readItem` depends on this, as it compares
  // with the old groups.
  set.groups = call.body.groups.map((group: Fields, at) => readGroup(call, set, group, at))
  set.relation = call.body.group_relation === 'OR' ? 'OR' : 'AND'
  return groupRows(set)
}

function saveRestrictions(call: Call) {
  const set = setOf(call, ownStrategy(call))
  const codes = Array.isArray(call.body.restricted_categories)
    ? call.body.restricted_categories.map(String)
    : []
  // Unknown codes are dropped without a refusal, and a body without a list lifts all restrictions.
  // Groups that already use a restricted category stay as they are.
  set.restricted = codes.filter((code) => FILTER_CATEGORIES.some((category) => category.code === code))
  return { restricted_categories: set.restricted }
}

const defaultsOf = (code: string) =>
  Object.fromEntries(
    (indicators.get(code)?.params ?? []).map((parameter) => [parameter.key, parameter.default]),
  )

/**
 * Draws new ids on each call, so the items of a template have other ids each time it is read.
 */
const itemsOf = (call: Call, { items }: SampleGroup): Item[] =>
  items.map(({ code, params, negate = false }, at) => ({
    id: nextId(call),
    indicator_code: code,
    params: params ?? defaultsOf(code),
    negate,
    sort_order: at,
  }))

/**
 * The name is stored as plain text in the language of the call that creates the group, and later
 * calls in another language get that same text.
 */
const groupOf = (call: Call, sample: SampleGroup, at: number): Group => ({
  id: nextId(call),
  group_name: call.say(sample.name),
  group_logic: sample.logic,
  group_order: at,
  is_active: sample.active !== false,
  items: itemsOf(call, sample),
})

function templateRow(call: Call, at: number) {
  const sample = FILTER_TEMPLATES[at]
  return {
    id: at + 1,
    name: call.say(sample.name),
    description: call.say(sample.about),
    category: sample.category,
    group_logic: sample.logic,
    use_count: sample.uses,
    items: itemsOf(call, sample),
  }
}

function templates(call: Call) {
  const category = call.query.get('category')
  // Collects positions instead of templates, because the id of a template is its position plus one
  // and must survive the filtering.
  const found = FILTER_TEMPLATES.flatMap((it, at) => (!category || it.category === category ? [at] : []))
  const page = pageOf(call, found)
  return { ...page, items: page.items.map((at) => templateRow(call, at)) }
}

function templateAt(call: Call): number {
  const at = Number(call.params.id) - 1
  // An id of "1" gives 0. "0" gives -1 and "abc" gives NaN, neither of which is a key of the
  // array.
  if (!(at in FILTER_TEMPLATES)) throw notFound(['模板不存在', 'There is no such template'])
  return at
}

function applyTemplate(call: Call) {
  const sample = FILTER_TEMPLATES[templateAt(call)]
  const set = setOf(call, ownStrategy(call, textOf(call.body, 'strategy_id')))
  // Called for its refusals only: the items it returns are discarded, and `groupOf` builds the
  // stored ones. A template with a restricted indicator is thus refused before the push.
  for (const [at, { code }] of sample.items.entries()) readItem(call, set, { indicator_code: code }, at)
  set.groups.push(groupOf(call, sample, set.groups.length))
  return groupRows(set)
}

const S = '/api/v1/strategies/{id}'

/**
 * Reading can write here as well: the first call for a strategy, even a GET, creates its set.
 */
export const filterCalls = [
  get(`${S}/filter-categories`, 'required', categories),
  get(`${S}/filter-groups`, 'required', (call) => groupRows(setOf(call, ownStrategy(call)))),
  put(`${S}/filter-groups`, 'required', saveGroups),
  get(`${S}/filter-restrictions`, 'required', (call) => ({
    restricted_categories: setOf(call, ownStrategy(call)).restricted,
  })),
  put(`${S}/filter-restrictions`, 'required', saveRestrictions),
  get('/api/v1/filter-templates/', 'required', templates),
  get('/api/v1/filter-templates/{id}', 'required', (call) => templateRow(call, templateAt(call))),
  post('/api/v1/filter-templates/{id}/apply', 'required', applyTemplate),
]
