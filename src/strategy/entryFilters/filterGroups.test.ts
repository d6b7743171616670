/*
 * Checks how replies become filter sets and how these are written back. Order comes from the
 * positions in the rows and is renumbered from 0, parameters that can't be read survive the round
 * trip, and keys stay with their rows across reads.
 */
import { expect, test } from 'vitest'
import { readFilterSet, writeGroups } from './filterGroups'

const none = { groups: [], relation: 'AND' } as const

test('groups go back in the order that is shown, with parameters as they came', () => {
  // In turn: a record, the same as JSON text, broken JSON, a list and null. Only the second is
  // parsed and only null becomes `{}`; the others return unchanged.
  const params = [{ min_pct: 0.3, smoothing: 'ema' }, '{"min_pct":0.3}', '{"min_pct', [1, 2], null]
  const set = readFilterSet(
    {
      data: {
        groups: [
          { id: 2, group_name: 'second', group_order: 1, is_active: false },
          {
            id: 1,
            group_name: 'first',
            group_order: 0,
            items: params.map((value, at) => ({
              id: at,
              indicator_code: 'x',
              params: value,
              sort_order: 9 - at,
            })),
          },
        ],
        group_relation: 'ALL',
      },
    },
    none,
  )!
  expect(set.relation).toBe('AND')
  // `9 - at` reverses the items, so the one with id 4 comes first. The id 0 counts as none and
  // goes back as null.
  expect(writeGroups(set.groups)).toMatchObject([
    {
      id: 1,
      group_logic: 'ALL',
      group_order: 0,
      is_active: true,
      items: [
        { id: 4, params: {}, sort_order: 0 },
        { id: 3, params: [1, 2], sort_order: 1 },
        { id: 2, params: '{"min_pct', sort_order: 2 },
        { id: 1, params: { min_pct: 0.3 }, sort_order: 3 },
        { id: null, params: { min_pct: 0.3, smoothing: 'ema' }, sort_order: 4 },
      ],
    },
    { id: 2, group_order: 1, is_active: false, items: [] },
  ])
})

test('a row keeps its key when it comes again, also with its first id', () => {
  const rows = [{ group_name: 'a' }, { id: 5, group_name: 'b' }]
  const fresh = readFilterSet({ groups: rows }, none)!
  // 'a' had no id and is recognised by its name, 'b' by its id 5.
  const again = readFilterSet({ groups: [{ ...rows[0], id: 8 }, rows[1]] }, fresh)!
  expect(again.groups.map(({ key }) => key)).toEqual(fresh.groups.map(({ key }) => key))
})

// A relation alone means that there are no groups; without one, the known relation stays.
test.each([
  [{ data: { group_relation: 'OR' } }, { groups: [], relation: 'OR' }],
  [{ data: { groups: null, groupRelation: 'and' } }, { groups: [], relation: 'AND' }],
  [{ data: { groups: [] } }, { groups: [], relation: 'AND' }],
  [{ data: { groups: 'all', group_relation: 'AND' } }, undefined],
  [{ data: {} }, undefined],
  [{ message: 'ok' }, undefined],
])('%j means the filters %j', (reply, set) => expect(readFilterSet(reply, none)).toEqual(set))
