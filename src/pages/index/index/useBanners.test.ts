/*
 * Runs the home banners against mocked APIs, from loading them to joining activities and claiming
 * rewards. Each test gets a fresh scope, signed in, with four running banners. Loading first
 * fetches banners, then merges in the user's standing from the activity list, and a watcher
 * afterwards asks what the two buttons can do. The tests therefore load before they tap.
 */
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { activityApi } from '@/api/activity'
import { bannerApi } from '@/api/banner'
import { clearTokens, storeTokens } from '@/api/session'
import { dialogs, toast } from '@/platform/dialogs'
import { fakePage } from '@/platform/__mocks__/pages'
import { useBanners } from './useBanners'

vi.mock('@/account/weexConnection', () => ({ getExchangeStatus: async () => 'connected' }))
vi.mock('@/api/activity')
vi.mock('@/api/banner')
vi.mock('@/platform/pages')

const hour = 3600_000
const running = { start_time: Date.now() - hour, end_time: Date.now() + hour }
/**
 * Banners 1 and 3 share activity 7, which shows whether a change reaches both, and banner 4 has no
 * activity, so joining must pass over it.
 */
const rows = [
  { id: 1, activity_id: 7, title: 'A', ...running },
  { id: 2, activity_id: 8, title: 'B', ...running },
  { id: 3, activity_id: 7, title: 'A again', ...running },
  { id: 4, title: 'Only to read', ...running },
]

let scope: EffectScope
let home: ReturnType<typeof useBanners>

beforeEach(() => {
  vi.clearAllMocks()
  storeTokens('token', 'refresh')
  // A known text to compare with: if it is still there after an action, that action showed no
  // toast.
  toast('nothing')
  vi.mocked(bannerApi.getList).mockResolvedValue({ data: rows })
  // Only the activity list knows that 8 was refused, so "rejected" on the second banner proves
  // that the two replies were merged.
  vi.mocked(activityApi.getList).mockResolvedValue({ data: [{ id: 8, apply_status: 'rejected' }] })
  vi.mocked(activityApi.getBatchApplyStatus).mockResolvedValue({ data: {} })
  vi.mocked(activityApi.getBatchClaimRewardStatus).mockResolvedValue({ data: { claimable_count: 1 } })
  // Nothing loads on its own here.
  fakePage.visible.value = false
  // The composable sets up watchers and a ticker, which need a scope that can be stopped after
  // each test.
  scope = effectScope()
  home = scope.run(useBanners)!
})
afterEach(() => scope.stop())

/** Also loads what the two buttons can do, which is asked for after the banners. */
async function load() {
  await home.loaded.reload()
  // The watcher and the mocked replies it waits for settle in microtasks, all of which run before
  // this timer fires.
  await new Promise((resolve) => setTimeout(resolve))
}

const standings = () => home.banners.value.map((banner) => banner.applyStatus)

test('the latest load counts, whatever order the replies come in', async () => {
  // The first load gets an empty list after 5 ms, when the second has long finished. If it still
  // counted, no banners would be left.
  const late = new Promise((resolve) => setTimeout(resolve, 5, { data: [] }))
  vi.mocked(bannerApi.getList).mockReturnValueOnce(late)
  const first = load()
  await load()
  await first
  expect(standings()).toEqual(['', 'rejected', '', ''])
})

test('a reply with more banners than asked for brings no more than those', async () => {
  const data = Array.from({ length: 2000 }, (_, id) => ({ id, ...running }))
  vi.mocked(bannerApi.getList).mockResolvedValue({ data })
  await load()
  expect(home.banners.value).toHaveLength(10)
})

test('a load that fails keeps what is on screen', async () => {
  await load()
  vi.mocked(bannerApi.getList).mockRejectedValueOnce(new Error('down'))
  await load()
  expect(home.banners.value).toHaveLength(4)
})

test('joining one activity marks all its banners; a second tap joins nothing twice', async () => {
  await load()
  vi.mocked(activityApi.apply).mockResolvedValue({ data: { applied: true } })
  const [banner] = home.banners.value
  // Both taps happen before the first reply, so the second has to be stopped by the request in
  // progress, not by the banner's new status.
  await Promise.all([home.apply.applyActivity(banner!), home.apply.applyActivity(banner!)])
  expect(activityApi.apply).toHaveBeenCalledTimes(1)
  expect(standings()).toEqual(['applied', 'rejected', 'applied', ''])
})

// The result list opens only if something was joined; then it also names the failures, as with 7
// and 8. A count of 2 without rows stands for all requested activities, each listed once although
// 7 has two banners. A count of 0 or only refusals leaves the list closed, and a toast tells the
// reason instead.
test.each([
  [
    'some joined',
    {
      items: [
        { activity_id: 7, applied: true },
        { activity_id: 8, failed: 1 },
      ],
    },
    ['7', '8'],
    'nothing',
  ],
  ['a count without rows', { success_count: 2 }, ['7', '8'], 'nothing'],
  ['a count of none without rows', { items: [], success_count: 0 }, [], 'activity_index_pages_text16'],
  ['only refusals', { items: [{ activity_id: 7, rejected: true, reject_reason: '已满' }] }, [], '已满'],
])('joining all, with %s', async (_, data, listed, told) => {
  await load()
  vi.mocked(activityApi.batchApply).mockResolvedValue({ data })
  await home.apply.batchApplyActivities()
  expect(home.apply.results.value.map((row) => row.activityId)).toEqual(listed)
  expect(home.apply.resultsShown.value).toBe(listed.length > 0)
  expect(dialogs.toast?.text).toBe(told)
})

test('nothing is sent when there is nothing to join or to claim', async () => {
  vi.mocked(activityApi.getBatchApplyStatus).mockResolvedValue({ data: { button_disabled: true } })
  // A claim status that can't be loaded is treated like having no rewards, so the tap sends
  // nothing.
  vi.mocked(activityApi.getBatchClaimRewardStatus).mockRejectedValue(new Error('down'))
  await load()
  await home.apply.batchApplyActivities()
  expect(dialogs.toast?.text).toBe('activity_featured_pages_text9')
  await home.claim.claimActivityRewards()
  expect(dialogs.toast?.text).toBe('home_activity_no_rewards')
  expect(activityApi.batchApply).not.toHaveBeenCalled()
  expect(activityApi.batchClaimRewards).not.toHaveBeenCalled()
})

test("signed out, the banners show without anybody's standing", async () => {
  clearTokens()
  await load()
  expect(standings()).toEqual(['', '', '', ''])
  // Without a token the activity list isn't requested at all, and nothing can be claimed although
  // the mocked reply offers one reward.
  expect(activityApi.getList).not.toHaveBeenCalled()
  expect(home.claim.canClaim()).toBe(false)
})
