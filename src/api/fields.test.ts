/*
 * Pins down how loosely shaped data of the service is read, and how bodies are built for it. The
 * first tests cover single fields: names, types, JSON text and missing values. The later ones
 * cover whole bodies and replies, where the difference between an empty list and no list matters.
 */
import { expect, test } from 'vitest'
import { fieldsOf, readFlag } from './fields'
import { compactBody, findList, firstDefined, unwrapData, unwrapList } from './reply'

test('a field is found under any of its names, in the type that is asked for', () => {
  const field = fieldsOf(
    {
      id: 42,
      strategyName: 'Grid',
      win_rate: '',
      winRate: '61.5',
      pnl: '--',
      profit: 0,
      is_open: 'Yes',
      created_at: '2026-01-02 03:04:05',
      tags: null,
      labels: ['a'],
      fee: { rate: '0.1' },
    },
    'utc',
  )
  expect(field.id('strategy_id', 'id')).toBe('42')
  expect(field.text('strategy_name')).toBe('Grid')
  // The empty win_rate doesn't count as a value, so the search goes on to winRate.
  expect(field.number('win_rate')).toBe(61.5)
  // '--' has a value but no number in it, so the next name is tried. The 0 found there is a
  // result, not a gap.
  expect(field.number('pnl', 'profit')).toBe(0)
  expect(field.flag('is_open')).toBe(true)
  expect(field.time('created_at')).toBe(Date.UTC(2026, 0, 2, 3, 4, 5))
  expect(field.list('tags', 'labels')).toEqual(['a'])
  expect(fieldsOf(field.record('fee')).number('rate')).toBe(0.1)
})

test("a name doesn't turn the text after it around", () => {
  expect(fieldsOf({ name: 'Safe \u202Eeb ot' }).line('name')).toBe('Safe eb ot')
})

test('nested records and lists may come as JSON text, and a yes in many words', () => {
  const field = fieldsOf({
    name: '  ',
    title: ' Grid ',
    config: '{"a":1}',
    ids: '[1]',
    broken: '{a',
    on: '开启',
    off: 'N',
  })
  expect(field.line('name', 'title')).toBe('Grid')
  // '{a' can't be parsed and is passed over. `config` does parse, but to a record, so the list
  // comes from `ids`.
  expect([field.record('broken', 'config'), field.list('config', 'ids')]).toEqual([{ a: 1 }, [1]])
  // Of the numbers, only 1 means yes, so 2 is a no. An unknown word is neither.
  expect([field.flag('on'), field.flag('off'), readFlag('maybe'), readFlag(2)]).toEqual([
    true,
    false,
    undefined,
    false,
  ])
})

test('what is missing reads as nothing, whatever the row is', () => {
  // Rows that aren't plain records, arrays included, are read as if they were {}.
  for (const row of [null, 'text', [1], {}]) {
    const field = fieldsOf(row)
    expect([field.id('id'), field.text('a'), field.number('a'), field.flag('a'), field.list('a')]).toEqual([
      '',
      '',
      null,
      false,
      [],
    ])
  }
})

test('a body keeps zero and false, and null only where it means something', () => {
  const body = { a: 1, b: null, c: '', d: 0, e: false, f: undefined, g: { h: null } }
  // Only the outer level is compacted: the null in `g` stays.
  expect(compactBody(body)).toEqual({ a: 1, d: 0, e: false, g: { h: null } })
  // Keeping a key saves its null, but doesn't bring back an undefined: `f` is still left out.
  expect(compactBody(body, { preserveNullKeys: ['b', 'f'] })).toEqual({
    a: 1,
    b: null,
    d: 0,
    e: false,
    g: { h: null },
  })
  expect(compactBody([null])).toEqual([null])
  expect(firstDefined(null, '', 0)).toBe(0)
})

// A `data` of null counts as the answer if it is there; without `data` and `result`, the reply
// itself is the data.
test.each([
  [{ code: 0, data: null }, null],
  [{ code: 0 }, { code: 0 }],
  [{ data: 5, result: 6 }, 5],
  [{ result: [1] }, [1]],
])('the data of %j is %j', (reply, data) => expect(unwrapData(reply)).toEqual(data))

// `items` goes before `records`, and rows nested one `data` deeper aren't found.
test.each([
  [{ data: { records: ['a'], items: ['b'] } }, ['b']],
  [{ data: { total: 3 } }, []],
  [['x'], ['x']],
  [{ data: { data: { items: ['x'] } } }, []],
])('the rows of %j are %j', (reply, rows) => expect(unwrapList(reply)).toEqual(rows))

// Null means that the reply doesn't tell, where `unwrapList` would give []. A total of 0 proves
// that there are no rows; a total of 3 without rows proves nothing.
test.each([
  [{ code: 0, data: { items: [] } }, []],
  [{ data: { items: null, total: 0 } }, []],
  [{ data: { total: 3 } }, null],
  [{ code: 0, data: null }, null],
  [{}, null],
  [null, null],
])('%j says %j about what there is', (reply, rows) => expect(findList(reply)).toEqual(rows))
