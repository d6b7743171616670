/*
 * Checks the path of a parameter through its form field: stored values become texts, typed numbers
 * are tidied, texts are checked, and changes are merged into the stored record. Fields are built
 * with `readFilterParams`, so they have the form that the app itself uses.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { readFilterParams } from '@/strategy/settings/filterParam'
import { changedParams, paramProblem, paramsText, startTexts, tidyNumber } from './paramValue'

const param = (row: object) => readFilterParams([{ key: 'it', ...row }])[0]!

// The step sets the number of decimals, not a grid: with 0.05, 1.234 becomes 1.23 and not 1.25.
// Limits apply after rounding: 0.04 rounds to 0.0 and is then raised to 0.05. Text that isn't a
// number is left for `paramProblem` to report.
test.each([
  ['0.30000000000000004', { type: 'float', step: 0.1 }, '0.3'],
  ['1.234', { type: 'float', step: 0.05 }, '1.23'],
  ['2', { type: 'float', step: 0.25 }, '2'],
  ['2.5', { type: 'int', step: 1 }, '3'],
  // If the schema has no step, the number stays as the user typed it.
  ['1.234', { type: 'float' }, '1.234'],
  ['2.5', { type: 'int' }, '2.5'],
  ['0.04', { type: 'float', step: 0.1, min: 0.05 }, '0.05'],
  ['99', { type: 'int', max: 50 }, '50'],
  ['1,5x', { type: 'float', step: 1 }, '1,5x'],
])('%s in a field of %o becomes %s', (typed, row, tidy) => expect(tidyNumber(typed, param(row))).toBe(tidy))

/**
 * The values are numbers, while fields hold texts: '2' must match the option 2.
 */
const options = [
  { label: '一', value: 1 },
  { label: '二', value: 2 },
]

// An empty text means no problem. A switch may be empty, a number may not.
test.each([
  ['', { type: 'int' }, '不能为空'],
  ['2.5', { type: 'int' }, '必须是整数'],
  ['x', { type: 'digit' }, '必须是数字'],
  ['1', { type: 'int', min: 2 }, '不能小于 2'],
  ['9', { type: 'number', max: 5.5 }, '不能大于 5.5'],
  ['3', { type: 'select', options }, '选项无效'],
  ['2', { type: 'select', options }, ''],
  ['9:30', { type: 'time' }, '格式应为 HH:mm'],
  ['09:30', { type: 'time' }, ''],
  ['', { type: 'bool' }, ''],
])('"%s" in a field of %o: %s', (text, row, problem) => expect(paramProblem(param(row), text)).toBe(problem))

test('what is stored keeps its form, and what the schema does not know stays', () => {
  const schema = readFilterParams([
    { key: 'period', type: 'int', default: 14 },
    { key: 'mode', type: 'select', options },
    { key: 'on', type: 'bool' },
    { key: 'levels' },
  ])
  const params = { period: '20', mode: '2', on: 'yes', levels: [1, 2], smoothing: 'ema' }
  const texts = startTexts(schema, params)
  expect(texts).toEqual({ period: '20', mode: '2', on: 'true', levels: '[1,2]' })
  // `toBe` asks for the very same object: untouched texts must not rewrite '20' as a number.
  expect(changedParams({ params }, schema, texts)).toBe(params)
  // Once one field changes, `on` is also written as a real boolean, while `mode` keeps its text
  // and `smoothing`, unknown to the schema, stays.
  expect(changedParams({ params }, schema, { ...texts, period: '21' })).toEqual({
    ...params,
    period: 21,
    on: true,
  })
  // An emptied field falls back to the schema's default, 14.
  expect(changedParams({ params }, schema, { ...texts, period: '', mode: '1' })).toMatchObject({
    period: 14,
    mode: 1,
  })
  const unreadable = { params: '{"period' }
  // Parameters that can't be read come back as they were if nothing was edited.
  expect(changedParams(unreadable, schema, startTexts(schema, {}))).toBe(unreadable.params)
})

test('parameters are told by their names and options, or as they are', async () => {
  const schema = readFilterParams([
    { key: 'mode', name: '模式', options },
    { key: 'on', name: '启用', type: 'bool' },
    { key: 'gone', name: '没有' },
  ])
  const params = { mode: '2', on: 0, smoothing: 'ema' }
  // With a schema, only parameters known to both sides are told: `gone` has no value and
  // `smoothing` no field.
  expect(paramsText(params, schema)).toBe('模式=二, 启用=否')
  expect(paramsText(params)).toBe('mode=2, on=0, smoothing=ema')
  // Comes last, because the language applies to all texts from here on.
  await applyAppLocale('en')
  expect(paramProblem(param({ type: 'int', min: 2 }), '1')).toBe('At least 2')
})
