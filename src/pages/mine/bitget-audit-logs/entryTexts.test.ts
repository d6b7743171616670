/*
 * Checks how log entries become text: a detail of any shape, the rows of an entry, and the choices
 * that narrow down the log.
 */
import { expect, test } from 'vitest'
import type { AuditEntry } from '@/bitget/auditLog'
import { detailText, entryRows, targetChoices } from './entryTexts'

/**
 * Has no reason, detail or name of an actor, so a test adds just what it is about.
 */
const entry = (more: Partial<AuditEntry>): AuditEntry => ({
  id: '1',
  time: 1,
  action: 'instance.update',
  targetType: 'instance',
  targetId: 'bgi-1',
  actor: '',
  actorKind: 'RUNNER',
  result: 'ok',
  reason: '',
  detail: null,
  ...more,
})

test.each([
  [{ a: 1, b: null, c: {}, d: '' }, 'a: 1'],
  [[1, 2, 3, 4, 5, 6], '#1: 1、#2: 2、#3: 3、#4: 4…'],
  [' paused ', 'paused'],
  [undefined, ''],
])('the detail %j reads "%s"', (detail, text) => expect(detailText(detail)).toBe(text))

test('an entry says who did it to what, without what nobody knows', () => {
  // The empty reason and detail make no rows, and the code RUNNER finds its text in spite of the
  // capitals.
  expect(entryRows(entry({})).map(({ value }) => value)).toEqual(['我的策略 bgi-1', '交易系统'])
  expect(entryRows(entry({}), '趋势突破')[0]!.value).toBe('我的策略 趋势突破')
})

test('the log can be narrowed down only where it is about several things', () => {
  expect(targetChoices([entry({}), entry({})])).toEqual([])
  // Two instances come first; the types with one entry each follow by code, '' before 'account'.
  const mixed = [entry({}), entry({ targetType: 'account' }), entry({}), entry({ targetType: '' })]
  expect(targetChoices(mixed).map(({ label }) => label)).toEqual([
    'mine_index_pages_bitgetAuditFilterAll',
    '我的策略 2',
    '其他 1',
    '账户 1',
  ])
})
