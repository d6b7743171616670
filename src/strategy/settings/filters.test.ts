/*
 * Checks how filters are read from records or JSON text into one shape, with a readable text of
 * their parameters, and what counts as their code. The locale is set first because the expected
 * names and words are translated ones.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { normalizeFilters } from './filters'

beforeAll(() => applyAppLocale('en'))

test('a filter tells what it checks, by its schema or by its bare parameters', () => {
  const [bare, described] = normalizeFilters([
    { filter_id: 12, source: 'template', params: { period: 14, enabled: true }, symbol: 'BTC/USDT' },
    {
      id: 3,
      name: 'RSI',
      param_schema: '[{"key":"period","label":"Period","default":20,"max":null},{"label":"x"}]',
    },
  ])
  // Without a local id, the id is made of source and remote id. The missing exchange becomes WEEX.
  expect(bare).toMatchObject({
    id: 'template-12',
    remoteId: '12',
    name: 'Filter',
    paramsText: 'period=14，enabled=Yes',
    description: 'WEEX / BTC/USDT · Params: period=14，enabled=Yes',
  })
  // No source means a preset, and a parameter without a type is an int here. The row has no
  // params, so the default 20 is shown. The second parameter has no key and is dropped.
  expect(described).toMatchObject({
    source: 'preset',
    paramsText: 'Period=20',
    paramSchema: [{ key: 'period', label: 'Period', type: 'int', defaultValue: 20, max: undefined }],
  })
})

// The last case is a list, but none of its rows is a plain object.
test.each(['not json', '{}', '', null, [null, 'x']])('%j holds no filters', (value) =>
  expect(normalizeFilters(value)).toEqual([]),
)

test('the text of parameters is no code, also where an earlier version has kept it as such', () => {
  const params = { period: 14 }
  // Only the second code equals the text stored beside it, so it is emptied; the third differs and
  // stays.
  const codes = normalizeFilters([
    { id: 1, params },
    { id: 2, params, paramsText: 'period=14', code: 'period=14' },
    { id: 3, params, code: 'rsi > 30' },
  ]).map(({ code }) => code)
  expect(codes).toEqual(['', '', 'rsi > 30'])
})
