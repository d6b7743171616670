import { fieldsOf, readJson, toWireId, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import type { FilterGroup as SentGroup } from '@/api/strategy'
import type { Id } from '@/api/client'

/** How groups combine. */
export type Relation = 'AND' | 'OR'

interface Row {
  /** Names the row within the app, from before the service knows it. */
  key: string
  /** Null until the service has given one. */
  id: Id | null
}

/** One condition that a signal must meet. */
export interface FilterItem extends Row {
  indicator: string
  /** A record; what can't be read as one goes back as it came. */
  params: unknown
  /** It passes when the condition isn't met. */
  negate: boolean
}

export interface FilterGroup extends Row {
  name: string
  /** "ALL": every item must pass, else any one. */
  logic: string
  isActive: boolean
  items: readonly FilterItem[]
}

export interface FilterSet {
  groups: readonly FilterGroup[]
  relation: Relation
}

let lastKey = 0
export const newRow = (): Row => ({ key: `row-${++lastKey}`, id: null })

/** The groups of a reply, or nothing when it doesn't say which there are. Rows known before keep their keys. */
export function readFilterSet(reply: unknown, known: FilterSet): FilterSet | undefined {
  const data = unwrapData(reply)
  const field = fieldsOf(data)
  if (!Array.isArray(readJson(field.value('groups')))) return undefined
  const relation = field.line('group_relation').toUpperCase()
  return {
    groups: inOrder(field.list('groups'), 'group_order').map((group, at) =>
      readGroup(group, at, known.groups),
    ),
    relation: relation === 'AND' || relation === 'OR' ? relation : known.relation,
  }
}

/** By the place that each row names; rows that share one stay as they came. */
const inOrder = (rows: unknown[], place: string): Fields[] =>
  rows
    .map((row, at) => ({ field: fieldsOf(row), at }))
    .sort((a, b) => (a.field.number(place) ?? a.at) - (b.field.number(place) ?? b.at))
    .map(({ field }) => field)

function readGroup(field: Fields, at: number, known: readonly FilterGroup[]): FilterGroup {
  const before = findKnown(field, at, known)
  return {
    ...rowOf(field, before),
    name: field.line('group_name'),
    logic: field.line('group_logic') || 'ALL',
    isActive: field.value('is_active') !== false,
    items: inOrder(field.list('items'), 'sort_order').map((item, place) =>
      readItem(item, findKnown(item, place, before?.items ?? [])),
    ),
  }
}

export const readItem = (field: Fields, before?: Row): FilterItem => ({
  ...rowOf(field, before),
  indicator: field.line('indicator_code'),
  params: readParams(field.value('params')),
  negate: field.flag('negate'),
})

function readParams(value: unknown): unknown {
  const params = readJson(value)
  return isPlainObject(params) ? params : (value ?? {})
}

const idOf = (field: Fields) => (toWireId(field.id('id')) || null) as Id | null

/** One that had no id yet is known by its place. */
function findKnown<Known extends Row>(field: Fields, at: number, known: readonly Known[]): Known | undefined {
  const id = idOf(field)
  return (
    known.find((row) => row.id !== null && row.id === id) ?? (known[at]?.id === null ? known[at] : undefined)
  )
}

const rowOf = (field: Fields, before?: Row): Row => ({ key: before?.key ?? newRow().key, id: idOf(field) })

export const writeGroups = (groups: readonly FilterGroup[]): SentGroup[] =>
  groups.map((group, at) => ({
    id: group.id,
    group_name: group.name,
    group_logic: group.logic,
    group_order: at,
    is_active: group.isActive,
    items: group.items.map((item, place) => ({
      id: item.id,
      indicator_code: item.indicator,
      params: item.params,
      negate: item.negate,
      sort_order: place,
    })),
  }))

/** What takes part in the decision on a signal. */
export const activeGroups = (groups: readonly FilterGroup[]) =>
  groups.filter(({ isActive, items }) => isActive && items.length > 0)

export const paramsOf = ({ params }: Pick<FilterItem, 'params'>): Record<string, unknown> =>
  isPlainObject(params) ? params : {}
