import { beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { campaignApi } from '@/api/campaign'
import { NetworkError } from '@/api/failure'
import { dialogs } from '@/platform/dialogs'
import { joinCampaign, useJoinStep } from './campaignJoin'
import { fetchCampaign } from './campaignOffer'

vi.mock('@/api/campaign')

const reply = (me: object) => ({
  data: { campaign: { code: 'first', status: 'active' }, strategies: [{ strategy_id: 12 }], me },
})
const listed = { id: '12', title: 'Night trend' }

beforeEach(async () => {
  vi.resetAllMocks()
  emptyUserState()
  vi.mocked(campaignApi.current).mockResolvedValue(reply({ can_enroll: true }))
  await fetchCampaign('')
})

test('only a start that costs the right to join is asked about, and once', async () => {
  const step = useJoinStep()
  expect(await step.ensureJoined({ id: '13', title: '' })).toBe(true)

  const closed = step.ensureJoined(listed)
  await vi.waitFor(() => expect(step.open.value).toBe(true))
  step.open.value = false
  expect(await closed).toBe(false)

  const skipped = step.ensureJoined(listed)
  await vi.waitFor(() => expect(step.open.value).toBe(true))
  step.answer('skip')
  expect(await skipped).toBe(true)
  expect(await step.ensureJoined(listed)).toBe(true)
  expect(campaignApi.enroll).not.toHaveBeenCalled()
})

test('who is refused when he joins first is told why, and nothing starts', async () => {
  vi.mocked(campaignApi.enroll).mockRejectedValueOnce(new Error('lost')).mockResolvedValue({})
  const step = useJoinStep()
  for (const joins of [false, true]) {
    const start = step.ensureJoined(listed)
    await vi.waitFor(() => expect(step.open.value).toBe(true))
    step.answer('join')
    expect(await start).toBe(joins)
    expect(dialogs.toast?.text).toMatch(joins ? /joined/ : /./)
  }
  // The service may not know of it yet.
  expect(await step.ensureJoined(listed)).toBe(true)
})

test('who has joined, but whose answer got lost, has joined', async () => {
  vi.mocked(campaignApi.enroll).mockRejectedValue(new NetworkError('no answer'))
  expect(await joinCampaign('first')).toBe(false)
  vi.mocked(campaignApi.current).mockResolvedValue(reply({ enrolled: true }))
  expect(await joinCampaign('first')).toBe(true)
})
