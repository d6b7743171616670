/*
 * Checks which card leads to the task activities and how long a fetched answer is reused. The
 * first two tables pass settings and activities straight to the builder; the last test goes
 * through the shared answer with a mocked API and counts the requests.
 */
import { expect, test, vi } from 'vitest'
import { clearTokens, storeTokens } from '@/api/session'
import { taskActivityApi } from '@/api/taskActivity'
import { buildTaskEntry, taskEntry } from './taskEntry'

vi.mock('@/api/taskActivity')
const api = vi.mocked(taskActivityApi)

const config = { enabled: true, bg_url: '' }

// A missing count doesn't hide the entry, only an explicit 0 does.
test.each([
  [{ enabled: false }, undefined],
  [{ enabled: true, active_activity_count: 0 }, undefined],
  [config, '活动任务'],
])('with the settings %j, a visitor sees %j', (settings, title) =>
  expect(buildTaskEntry(settings, null)?.title).toBe(title),
)

// An activity with unpaid rewards is preferred to an earlier one without, so B beats A. Pending
// and claimed grants count as unpaid even beside an unpaid_count of 0, but paid ones don't: three
// grants give 2.
test.each([
  [
    [{ name: 'A', total_count: 5, passed_count: 3 }],
    { title: 'A', badge: '3/5', subtitle: '已完成 3/5 个任务' },
  ],
  [[{ name: 'A' }, { code: 'B', unpaid_count: 2 }], { title: 'B', badge: '待发放 2', unpaid: 2 }],
  [
    [
      {
        name: 'A',
        unpaid_count: 0,
        grants: [{ status: 'pending' }, { status: 'claimed' }, { status: 'paid' }],
      },
    ],
    { unpaid: 2 },
  ],
  [[{ name: 'A', claimable: 1 }], { unpaid: 1 }],
])('of the activities %j the entry shows %j', (items, entry) =>
  expect(buildTaskEntry(config, { items })).toMatchObject(entry),
)

test('a minute passes between two questions, but not after a visit or for another user', async () => {
  api.getEntryConfig.mockResolvedValue({ data: config })
  api.getMine.mockResolvedValue({ data: { items: [{ name: 'A' }] } })
  await taskEntry.get()
  await taskEntry.get()
  expect(api.getEntryConfig).toHaveBeenCalledTimes(1)
  taskEntry.expire()
  await taskEntry.get()
  // A new token means another user, so the third request goes out within the minute. With a token
  // the user's own activities are asked for too, hence the title A.
  storeTokens('token', '')
  expect(await taskEntry.get()).toMatchObject({ card: { title: 'A' } })
  expect(api.getEntryConfig).toHaveBeenCalledTimes(3)
  clearTokens()
})
