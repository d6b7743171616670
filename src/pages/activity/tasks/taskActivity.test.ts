/*
 * Covers the functions behind the task page: the text for the time left, the choice of an
 * activity, and reading a row with or without a newer answer. Both reading tests share `row`,
 * where `groups` defines the tasks and rewards, while progress and grants are matched to them by
 * key.
 */
import { expect, test } from 'vitest'
import { fieldsOf } from '@/api/fields'
import { deadlineText } from './deadline'
import { chooseActivity, readTaskActivity } from './taskActivity'

// The last day counts too: 1 February is 27 days after 5 January, so 28 are left.
test.each([
  ['2026-01-04', '已结束'],
  ['2026-01-05', '今天截止'],
  ['2026-01-06', '剩 2 天'],
  ['2026-02-01', '剩 28 天'],
  ['soon', ''],
  ['', ''],
])('on 5 January in Shanghai, an activity whose last day is "%s" says "%s"', (day, text) => {
  // The first and the last minute of the day must agree, since days are counted from its start.
  for (const hour of ['00:00', '23:59'])
    expect(deadlineText(day, Date.parse(`2026-01-05T${hour}+08:00`))).toBe(text)
})

// Without a chosen code, rewards aren't looked at, so the third case gives `a` although `paying`
// has some.
test.each([
  ['stays the same, also in another place', 'b', ['a', 'b'], 'b'],
  ['gives way to the first with rewards to come, once it is gone', 'gone', ['a', 'paying'], 'paying'],
  ['is the first one at first', '', ['a', 'paying'], 'a'],
  ['is none without activities', 'a', [], ''],
])('the chosen activity %s', (_, chosen, codes, expected) => {
  const rows = codes.map((code) => ({ code, claimable: code === 'paying' ? 3 : 0 }))
  expect(chooseActivity(rows, chosen)).toBe(expected)
})

const row = {
  code: 'spring',
  total_count: 4,
  groups: [
    {
      key: 'one',
      tasks: [
        { key: 'survey', title: 'Survey', rewards: [{ key: 'r1', text: '2 USDT' }] },
        { key: 'friends', rewards: [{ key: 'r2', type_label: 'Voucher', per_unit: true, value: 5 }] },
      ],
    },
    { key: 'two', tasks: [{ key: 'trade', condition_group: { children: [{}, {}, {}] } }] },
  ],
  tasks: [
    { task_key: 'survey', conditions_done: 1, conditions_total: 3, passed: true },
    { task_key: 'friends', title: 'Friends', progress: { percent: 130 } },
  ],
  grants: [
    { reward_key: 'r1', status: 'pending' },
    { reward_key: 'r2', status: 'granted' },
  ],
  grant_by_reward: { r2: { count: 3 } },
}

test('a task has its progress, its conditions and how far its rewards are', () => {
  const { name, done, total, unpaid, groups } = readTaskActivity(row)
  expect({ name, done, total, unpaid }).toEqual({ name: 'spring', done: 1, total: 4, unpaid: 1 })
  const [survey, friends, trade] = groups.flatMap((group) => group.tasks)
  // Having passed makes it 100 percent, even with 1 of 3 conditions done.
  expect(survey).toMatchObject({ order: 1, passed: true, percent: 100, rewards: [{ status: 'pending' }] })
  // The 130 percent is capped at 100, which doesn't make the task passed.
  expect(friends).toMatchObject({ title: 'Friends', percent: 100, passed: false })
  // The total granted counts before the single grants, even if it names no status.
  expect(friends?.rewards).toEqual([
    { key: 'r2', text: 'Voucher', status: '', invited: { count: 3, total: '15' } },
  ])
  // Nothing reports progress for `trade`, so its title falls back to the key and its total to the
  // three conditions.
  expect(trade).toMatchObject({ order: 3, title: 'trade', done: 0, total: 3 })
})

test('the newer answer about one activity counts before its row in the list', () => {
  const detail = {
    progress: { tasks: [{ task_key: 'trade', passed: true }], total_count: 3 },
    grants: [{ reward_key: 'r1', status: 'granted' }],
    unpaid_count: 0,
  }
  const { done, total, unpaid, groups } = readTaskActivity(row, fieldsOf(detail))
  // The newer tasks replace the row's instead of being merged with them: `trade` is now the one
  // done, and `survey`, which they lack, no longer counts as passed.
  expect({ done, total, unpaid }).toEqual({ done: 1, total: 3, unpaid: 0 })
  expect(groups[0]?.tasks[0]).toMatchObject({ passed: false, rewards: [{ status: 'granted' }] })
})
