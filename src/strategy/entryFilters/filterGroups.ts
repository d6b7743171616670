import { fieldsOf, readJson, toWireId, type Fields } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import type { FilterGroup as SentGroup } from '@/api/strategy'
import type { Id } from '@/api/client'
import { holds } from '@/session/holds'

/** How groups combine. */
export type Relation = 'AND' | 'OR'

interface Row {
  /** Identifies the row within the app, even before the service knows it. */
  key: string
  /** Null until the service has assigned one. */
  id: Id | null
}

/** One condition that a signal must meet. */
export interface FilterItem extends Row {
  indicator: string
  /** A record. If it can't be read as one, it goes back as it came. */
  params: unknown
  /** The signal passes if the condition isn't met. */
  negate: boolean
}

export interface FilterGroup extends Row {
  name: string
  /** "ALL": every item must pass. With anything else, one is enough. */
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

/**
 * The groups in a reply; undefined if it doesn't say which there are. If it only says how groups combine, there are
 * none. Known rows keep their keys.
 */
export function readFilterSet(reply: unknown, known: FilterSet): FilterSet | undefined {
  const data = unwrapData(reply)
  const field = fieldsOf(data)
  const relation = field.line('group_relation').toUpperCase()
  if (!Array.isArray(readJson(field.value('groups') ?? (relation && [])))) return undefined
  let left = known.groups
  const groups = inOrder(field.list('groups'), 'group_order').map((row) => {
    const before = findGroup(row, left)
    left = left.filter(({ key }) => key !== before?.key)
    return readGroup(row, before)
  })
  return { groups, relation: relation === 'AND' || relation === 'OR' ? relation : known.relation }
}

/** By the position that each row names. Rows with the same position keep their order. */
const inOrder = (rows: unknown[], place: string): Fields[] =>
  rows
    .map((row, at) => ({ field: fieldsOf(row), at }))
    .sort((a, b) => (a.field.number(place) ?? a.at) - (b.field.number(place) ?? b.at))
    .map(({ field }) => field)

function readGroup(field: Fields, before?: FilterGroup): FilterGroup {
  return {
    ...rowOf(field, before),
    name: field.line('group_name'),
    logic: field.line('group_logic') || 'ALL',
    isActive: field.value('is_active') !== false,
    items: inOrder(field.list('items'), 'sort_order').map((item, place) =>
      readItem(item, findItem(item, place, before?.items ?? [])),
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

const findById = <Known extends Row>(field: Fields, known: readonly Known[]) =>
  known.find(({ id }) => id !== null && id === idOf(field))

/** A group that had no id yet is recognised by its name, because others may have been added elsewhere. */
const findGroup = (field: Fields, known: readonly FilterGroup[]) =>
  findById(field, known) ?? known.find(({ id, name }) => id === null && name === field.line('group_name'))

const findItem = (field: Fields, at: number, known: readonly FilterItem[]) =>
  findById(field, known) ?? (known[at]?.id === null ? known[at] : undefined)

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

/** The ids don't matter, because the service assigns them. */
export const isSameSet = (one: FilterSet, other: FilterSet) => holds(withoutIds(one), withoutIds(other))

const withoutIds = ({ groups, relation }: FilterSet) => ({
  relation,
  groups: writeGroups(groups).map(({ id: _id, items, ...group }) => ({
    ...group,
    items: items.map(({ id: _itemId, ...item }) => item),
  })),
})

/** The user's changes since `before`, applied to the current set. */
export function layOver(now: FilterSet, before: FilterSet, mine: FilterSet): FilterSet {
  const find = ({ groups }: FilterSet, key: string) => groups.find((group) => group.key === key)
  const groups = now.groups.flatMap((group) => {
    const [was, is] = [find(before, group.key), find(mine, group.key)]
    if (is) return { ...group, ...changesOf(is, was) }
    return was ? [] : group
  })
  // If it was deleted elsewhere, it stays deleted.
  const added = mine.groups.filter(({ key }) => !find(now, key) && !find(before, key))
  return {
    groups: [...groups, ...added],
    relation: mine.relation === before.relation ? now.relation : mine.relation,
  }
}

/** Anything unchanged is still the same object as before. */
function changesOf(group: FilterGroup, before?: FilterGroup): Partial<FilterGroup> {
  const { name, logic, isActive, items } = group
  return Object.fromEntries(
    Object.entries({ name, logic, isActive, items }).filter(
      ([field, value]) => value !== before?.[field as keyof FilterGroup],
    ),
  )
}

/** The groups that decide about a signal. */
export const activeGroups = (groups: readonly FilterGroup[]) =>
  groups.filter(({ isActive, items }) => isActive && items.length > 0)

export const paramsOf = ({ params }: Pick<FilterItem, 'params'>): Record<string, unknown> =>
  isPlainObject(params) ? params : {}
