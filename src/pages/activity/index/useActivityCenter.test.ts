/*
 * Runs the activity centre against a mocked activity API, with entries that `fetchActivityEntries`
 * builds from the mocked replies, so reading a reply and keeping the user's applications are
 * tested together. Tests of the centre make their own one and pass it activities through `show`
 * before joining, because the centre judges what is open or joined by the activities it has noted.
 * The last test leaves the centre out and pages through a list with the same fetch function.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { activityApi } from '@/api/activity'
import { storeTokens } from '@/api/session'
import { dialogs, toast } from '@/platform/dialogs'
import { createPagedList } from '@/ui/usePagedList'
import { fetchActivityEntries, type Entry } from './entries'
import { useActivityCenter } from './useActivityCenter'

vi.mock('@/account/weexConnection', () => ({ getExchangeStatus: async () => 'connected' }))
vi.mock('@/api/activity')

const hour = 3600_000
/**
 * An hour to either side of now keeps the activities ongoing, and only ongoing ones count when the
 * centre asks whether all are joined.
 */
const running = { start_date: Date.now() - hour, end_date: Date.now() + hour }

beforeEach(() => {
  vi.clearAllMocks()
  storeTokens('token', 'refresh')
  // Leaves a known text behind, so that a test can tell that no other toast has replaced it.
  toast('nothing')
  vi.mocked(activityApi.getBatchApplyStatus).mockResolvedValue({ data: {} })
})

/** Loads these activities as a tab does. */
async function show(center: ReturnType<typeof useActivityCenter>, rows: object[]): Promise<Entry[]> {
  vi.mocked(activityApi.getList).mockResolvedValue({ data: rows.map((row) => ({ ...running, ...row })) })
  const entries = (await fetchActivityEntries('all', 1, 10)).rows ?? []
  center.noteActivities(entries)
  return entries
}

test('a refusal holds until the list is loaded again, joining for good', async () => {
  const center = useActivityCenter()
  const rows = [{ id: 7 }, { id: 8 }]
  const [refused, joined] = await show(center, rows)
  vi.mocked(activityApi.apply).mockResolvedValueOnce({ data: { rejected: true, reject_reason: '名额已满' } })
  await center.apply.applyActivity(refused!)
  vi.mocked(activityApi.apply).mockResolvedValueOnce({ data: { applied: true } })
  await center.apply.applyActivity(joined!)
  expect(center.applicationOf(refused!)).toMatchObject({
    applyStatus: 'rejected',
    applyRejectReason: '名额已满',
  })
  expect(center.applicationOf(joined!).isApplied).toBe(true)

  // The new rows have a later `askedAt` than the refusal, which therefore gives way to their empty
  // status. The joining stays, as `isApplied` counts whatever the times are.
  const again = await show(center, rows)
  expect(again.map((entry) => center.applicationOf(entry).applyStatus)).toEqual(['', 'applied'])
})

test('a banner shows what its activity says of the user, also if the banner does not', async () => {
  const center = useActivityCenter()
  const [activity] = await show(center, [{ id: 7, apply_status: 'rejected', reject_reason: '未达标' }])
  // The copy keeps `activityId` and `askedAt`. The refusal was noted with that same time, so the
  // `>=` in `applicationOf` lets it count for the banner as well.
  const banner = { ...activity!, key: 'banner-1', applyStatus: '' as const, applyRejectReason: '' }
  expect(center.applicationOf(banner).applyRejectReason).toBe('未达标')
})

test('a list that was asked for before the user joined does not undo that', async () => {
  const center = useActivityCenter()
  const [entry] = await show(center, [{ id: 7 }])
  vi.mocked(activityApi.apply).mockResolvedValueOnce({ data: { applied: true } })
  await center.apply.applyActivity(entry!)
  // For this row `applicationOf` returns the joining noted before, not the row itself, so
  // `noteActivities` doesn't take the refusal as news.
  center.noteActivities([{ ...entry!, applyStatus: 'rejected' }])
  expect(center.applicationOf(entry!).isApplied).toBe(true)
})

test.each([
  ['has joined all before', { applied: true, already_applied: true }, [], 'activity_joined_all'],
  ['is refused without a word', { rejected: true }, ['7'], 'nothing'],
])('joining all, who %s', async (_, result, listed, told) => {
  const center = useActivityCenter()
  await show(center, [{ id: 7 }])
  vi.mocked(activityApi.batchApply).mockResolvedValue({ data: { items: [{ activity_id: 7, ...result }] } })
  await center.apply.batchApplyActivities()
  // An activity that was joined before gives no row, only a toast. A refusal without a reason
  // still gives a row, and the toast from `beforeEach` stays.
  expect(center.apply.results.value.map((row) => row.activityId)).toEqual(listed)
  expect(dialogs.toast?.text).toBe(told)
})

// A total of 0 or a disabled button is enough to keep the request from being sent. Which toast
// appears then depends on whether the running activity is already joined.
test.each([
  [{ total: 0 }, { is_applied: true }, 'activity_joined_all'],
  [{ total: 0 }, {}, 'activity_featured_pages_text9'],
  [{ total: 3, button_disabled: true }, {}, 'activity_featured_pages_text9'],
])('the service says how many can be joined: %j', async (status, standing, told) => {
  const center = useActivityCenter()
  await show(center, [{ id: 7, ...standing }])
  vi.mocked(activityApi.getBatchApplyStatus).mockResolvedValue({ data: status })
  await center.apply.loadBatchApplyStatus()
  await center.apply.batchApplyActivities()
  expect(activityApi.batchApply).not.toHaveBeenCalled()
  expect(dialogs.toast?.text).toBe(told)
})

test.each([
  ['with its total', 25, [10, 20, 25], 3],
  ['whose last page is a short one', undefined, [10, 20, 25], 3],
  ['that says 0 beside its rows', 0, [10, 20, 25], 3],
])('a list %s is loaded to its end', async (_, total, lengths, calls) => {
  // In pages of 10, 25 rows come as 10, 10 and 5. A total of 0 is read as unknown, so that case
  // also ends by its short last page.
  const all = Array.from({ length: 25 }, (_row, at) => ({ id: at + 1 }))
  vi.mocked(activityApi.getList).mockImplementation(async ({ page = 1, size = 10 } = {}) => ({
    data: { items: all.slice((page - 1) * size, page * size), total },
  }))
  const list = createPagedList({ size: 10, load: (page, size) => fetchActivityEntries('all', page, size) })
  const seen: number[] = []
  // Three pages hold everything. The two further rounds must neither add rows nor ask the service
  // again.
  for (let page = 0; page < 5; page++) {
    await (page === 0 ? list.reload() : list.more())
    seen.push(list.rows.length)
  }
  expect(seen).toEqual([...lengths, 25, 25])
  expect(list.ended).toBe(true)
  expect(activityApi.getList).toHaveBeenCalledTimes(calls)
})
