/*
 * Drives the composables for joining activities and claiming rewards against a mocked activity
 * API, and checks what the user is told and which state changes. The mocked service answers, the
 * composable turns them into results or a toast, and `dialogs.toast` is read back as the last
 * thing said. Several tests lose the answer to a request on purpose, so that the outcome has to
 * come from a second question to the service. An effect scope plays the page where leaving it
 * matters.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { activityApi } from '@/api/activity'
import { NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { storeTokens } from '@/api/session'
import { dialogs, toast } from '@/platform/dialogs'
import { buildApplyResultRows } from './applyResult'
import { useActivityApply } from './useActivityApply'
import { useRewardClaim } from './useRewardClaim'

// The factory replaces the whole module, so code under test finds no other export there; one that
// it starts to use has to be added here.
vi.mock('@/account/weexConnection', () => ({ getExchangeStatus: async () => 'connected' }))
vi.mock('@/api/activity')

beforeEach(() => {
  // This forgets recorded calls but keeps the answers set by earlier tests, so a test has to set
  // the answers it depends on.
  vi.clearAllMocks()
  // Without a token `loadBatchApplyStatus` doesn't ask the service and the status stays unknown.
  storeTokens('token', 'refresh')
  // A known text to start from: a test that still finds "nothing" has proved that no toast came
  // up.
  toast('nothing')
})

// In the first row `pending_count` is present, so its 0 decides and the 3 isn't looked at. Without
// it, the 3 opens the claim. A disabled button closes it silently, while a reason closes it and
// shows the service's message.
test.each([
  [{ pending_count: 0, claimable_count: 3 }, false, 'nothing'],
  [{ claimable_count: 3 }, true, 'nothing'],
  [{ claimable_count: 3, button_disabled: true }, false, 'nothing'],
  [{ claimable_count: 3, unavailable_reason: 'need_weex_login', msg: '请登录 WEEX' }, false, '请登录 WEEX'],
])(
  'a claim that can be blocked by a reason, with pending rewards counted first: %j',
  async (data, open, told) => {
    vi.mocked(activityApi.getBatchClaimRewardStatus).mockResolvedValue({ data })
    const claim = useRewardClaim({ countNames: ['pending_count', 'claimable_count'], blockedByReason: true })
    await claim.loadClaimStatus()
    expect(claim.canClaim()).toBe(open)
    expect(dialogs.toast?.text).toBe(told)
  },
)

test('who claims before anybody knows what there is has the service asked again', async () => {
  const status = vi.mocked(activityApi.getBatchClaimRewardStatus)
  // The rejection lasts, so it meets both the first load and the question that the claim itself
  // asks. The user then reads the failure text, not "nothing to claim", because nobody knows yet.
  status.mockRejectedValue(new Error('down'))
  const claim = useRewardClaim({ nothingText: 'nothing to claim', failureText: 'failed' })
  await claim.loadClaimStatus()
  await claim.claimActivityRewards()
  expect(dialogs.toast?.text).toBe('failed')

  status.mockResolvedValue({ data: { claimable_count: 1 } })
  vi.mocked(activityApi.batchClaimRewards).mockResolvedValue({ data: { items: [{ claimed: true }] } })
  await claim.claimActivityRewards()
  expect(claim.rewardsShown.value).toBe(true)
})

// With 0 left the claim must have worked or there is nothing more to get, so the text isn't the
// network error. With 1 left the claim can be tried again and the error itself is shown.
test.each([
  ['nothing is left', 0, 'activity_reward_pages_text6'],
  ['all is still there', 1, 'no answer'],
])('after a claim whose answer got lost, the service is asked: %s', async (_, left, told) => {
  const status = vi.mocked(activityApi.getBatchClaimRewardStatus)
  // The first answer serves `loadClaimStatus`; the second serves the questions asked after the
  // lost claim.
  status.mockResolvedValueOnce({ data: { total: 1 } }).mockResolvedValue({ data: { total: left } })
  vi.mocked(activityApi.batchClaimRewards).mockRejectedValue(new NetworkError('no answer'))
  const claim = useRewardClaim()
  await claim.loadClaimStatus()
  await claim.claimActivityRewards()
  expect(claim.canClaim()).toBe(left > 0)
  expect(claim.claiming.value).toBe(false)
  expect(dialogs.toast?.text).toBe(told)
})

const screen = {
  // `canApplyAll` turns to this when the service gives no count, so in these tests only a total
  // from the service opens joining.
  hasOpenActivity: () => false,
  setApplication: () => {},
  resultRows: (items: unknown[]) => buildApplyResultRows(items, { records: new Map() }),
}

test('who joins all before anybody knows what is open has the service asked again', async () => {
  const status = vi.mocked(activityApi.getBatchApplyStatus)
  status.mockRejectedValue(new Error('down'))
  const apply = useActivityApply(screen)
  await apply.batchApplyActivities()
  // The failed load leaves `isKnown` false, which gives the failure text instead of the one for
  // having joined everything. It also makes the next call ask again.
  expect(dialogs.toast?.text).toBe('activity_index_pages_text16')

  status.mockResolvedValue({ data: { total: 1 } })
  vi.mocked(activityApi.batchApply).mockResolvedValue({
    data: { items: [{ activity_id: 7, applied: true }] },
  })
  await apply.batchApplyActivities()
  expect(apply.resultsShown.value).toBe(true)
})

test('who has left the page by the time that he has joined, or been paid, is told so all the same', async () => {
  // One item carries both flags, so it can answer the joining and the claiming.
  const items = [{ activity_id: 7, applied: true, claimed: true }]
  vi.mocked(activityApi.getBatchApplyStatus).mockResolvedValue({ data: { total: 1 } })
  vi.mocked(activityApi.getBatchClaimRewardStatus).mockResolvedValue({ data: { total: 1 } })
  const page = effectScope()
  const { apply, claim } = page.run(() => ({ apply: useActivityApply(screen), claim: useRewardClaim() }))!
  await Promise.all([apply.loadBatchApplyStatus(), claim.loadClaimStatus()])

  // The scope stops while the request is under way, after the checks before sending and before the
  // rows are read. The popup is then skipped, and the applied row leads to a toast.
  vi.mocked(activityApi.batchApply).mockImplementation(async () => {
    page.stop()
    return { data: { items } }
  })
  await apply.batchApplyActivities()
  expect(dialogs.toast?.text).toBe('activity_featured_pages_text4')

  vi.mocked(activityApi.batchClaimRewards).mockResolvedValue({ data: { items } })
  await claim.claimActivityRewards()
  expect(dialogs.toast?.text).toBe('已领取 1 个活动奖励')
})

test.each([
  [false, []],
  [true, [['7', { isApplied: false, applyStatus: 'rejected', applyRejectReason: '名额已满' }]]],
])('a reply with nothing but an error is a refusal: %s', async (errorIsRefusal, noted) => {
  // Read only after the application is answered, when `sendApplication` reloads the batch status.
  vi.mocked(activityApi.getBatchApplyStatus).mockResolvedValue({ data: {} })
  vi.mocked(activityApi.apply).mockResolvedValue({ data: { error: '名额已满' } })
  const setApplication = vi.fn<(id: string, application: object) => void>()
  const options = { hasOpenActivity: () => true, resultRows: () => [], setApplication, errorIsRefusal }
  await useActivityApply(options).applyActivity({ activityId: '7', isApplied: false })
  // The full list of calls is compared, so the empty list proves that an error alone leaves the
  // application untouched unless `errorIsRefusal` is set.
  expect(setApplication.mock.calls).toEqual(noted)
})

test('who has joined an activity, but whose answer got lost, has joined', async () => {
  // Each attempt fails, a repeated one too, so success can only come from the list of the user's
  // own activities.
  vi.mocked(activityApi.apply).mockImplementation(async () => {
    throw new NetworkError('no answer')
  })
  const mine = vi.mocked(activityApi.getMine).mockResolvedValue({ data: { items: [] } })
  const setApplication = vi.fn<(id: string, application: object) => void>()
  const { applyActivity } = useActivityApply({ ...screen, setApplication })
  await quickly(() => applyActivity({ activityId: '7', isApplied: false }))
  expect(dialogs.toast?.text).toBe('“立即报名”没有完成，请重试。')
  expect(setApplication).not.toHaveBeenCalled()

  // Now `findApplication` finds id 7 and returns `{ applied: true }`, which is handled like a
  // normal reply.
  mine.mockResolvedValue({ data: { items: [{ id: 7, is_applied: true }] } })
  await applyActivity({ activityId: '7', isApplied: false })
  expect(setApplication).toHaveBeenCalledWith('7', expect.objectContaining({ isApplied: true }))
})

test('who has joined all, but whose answer got lost, has joined, even if he has left the page', async () => {
  const status = vi.mocked(activityApi.getBatchApplyStatus)
  // The total of 1 lets the request go out. The later 0 tells `findAllApplications` that nothing
  // is left to join, so it lists the user's joined activities as the reply.
  status.mockResolvedValueOnce({ data: { total: 1 } }).mockResolvedValue({ data: { total: 0 } })
  const page = effectScope()
  vi.mocked(activityApi.batchApply).mockImplementation(async () => {
    page.stop()
    throw new NetworkError('no answer')
  })
  vi.mocked(activityApi.getMine).mockResolvedValue({ data: { items: [{ id: 7, is_applied: true }] } })
  const setApplication = vi.fn<(id: string, application: object) => void>()
  await page.run(() => useActivityApply({ ...screen, setApplication }))!.batchApplyActivities()
  // Applications are noted before the check for a left page, so leaving doesn't lose them.
  expect(setApplication).toHaveBeenCalledWith('7', expect.objectContaining({ isApplied: true }))
})
