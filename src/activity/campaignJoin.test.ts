/*
 * Runs the join step and joinCampaign against a mocked campaignApi, with the real code for popup,
 * user state and sending. A start resolves to true if it may go on, so tests begin one, wait for
 * the popup, answer it and check the result. User state is emptied before each test because joined
 * campaigns and skipped strategies are remembered across steps.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { useWeexConnection } from '@/account/weexConnection'
import { emptyUserState } from '@/session/userState'
import { campaignApi } from '@/api/campaign'
import { NetworkError } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { storeTokens } from '@/api/session'
import { dialogs } from '@/platform/dialogs'
import { joinCampaign, useJoinStep } from './campaignJoin'
import { fetchCampaign } from './campaignOffer'

vi.mock('@/api/campaign')

/**
 * The id is a number here and a string in the strategy below; they must still match.
 */
const reply = (me: object) => ({
  data: { campaign: { code: 'first', status: 'active' }, strategies: [{ strategy_id: 12 }], me },
})
const listed = { id: '12', title: 'Night trend' }

beforeEach(() => {
  vi.resetAllMocks()
  emptyUserState()
  // Without a token, expectCampaign lets each start go on unasked.
  storeTokens('token', 'refresh')
  vi.mocked(campaignApi.current).mockResolvedValue(reply({ can_enroll: true }))
})

/** A start whose own checks take no time. */
const begin = (step: ReturnType<typeof useJoinStep>, strategy = listed) => step.expectCampaign(strategy)()

test('only a start that costs the right to join is asked about, and once', async () => {
  const step = useJoinStep()
  expect(await begin(step, { id: '13', title: '' })).toBe(true)

  const closed = begin(step)
  await vi.waitFor(() => expect(step.open.value).toBe(true))
  // Closing the popup without an answer stops the start and isn't remembered, so the next start
  // asks again.
  step.open.value = false
  expect(await closed).toBe(false)

  const skipped = begin(step)
  await vi.waitFor(() => expect(step.open.value).toBe(true))
  step.answer('skip')
  expect(await skipped).toBe(true)
  // The skip is remembered for this strategy, so no popup opens.
  expect(await begin(step)).toBe(true)
  expect(campaignApi.enroll).not.toHaveBeenCalled()
})

test('who has bound an account since the last answer can join now', async () => {
  // Applies to the first request only; later ones get the invitation from beforeEach. The start
  // below goes on unasked only because this first answer is still in use.
  vi.mocked(campaignApi.current).mockResolvedValueOnce(reply({ can_enroll: false }))
  await fetchCampaign('')
  const step = useJoinStep()
  expect(await begin(step)).toBe(true)
  useWeexConnection().noteChange()
  void begin(step)
  await vi.waitFor(() => expect(step.open.value).toBe(true))
})

describe('when the service takes its time', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  test.each([
    ['2 s after the checks is still waited for', 12_000, true],
    ['later than that is not', 14_000, false],
  ])('an answer that comes %s', async (_, after, isAsked) => {
    vi.mocked(campaignApi.current).mockImplementation(
      () => new Promise((resolve) => setTimeout(resolve, after, reply({ can_enroll: true }))),
    )
    const step = useJoinStep()
    const ensureJoined = step.expectCampaign(listed)
    // The checks take 10 s. Patience of 3 s begins when ensureJoined is called, so it ends at 13
    // s: an answer at 12 s is in time, one at 14 s is not.
    await vi.advanceTimersByTimeAsync(10_000)
    const goesOn = vi.fn<(joins: boolean) => void>()
    void ensureJoined().then(goesOn)
    // Now at 12.9 s: either the popup is open or the start still waits, and neither has let it go
    // on.
    await vi.advanceTimersByTimeAsync(2900)
    expect([step.open.value, goesOn.mock.calls]).toEqual([isAsked, []])
    // At 13.1 s patience is over. Without an answer the start goes on; with the popup open it
    // keeps waiting for the user.
    await vi.advanceTimersByTimeAsync(200)
    expect(goesOn.mock.calls).toEqual(isAsked ? [] : [[true]])
  })
})

test('who is refused when he joins first is told why, and nothing starts', async () => {
  // The first attempt to join fails and the second succeeds, matching the two rounds of the loop.
  vi.mocked(campaignApi.enroll).mockRejectedValueOnce(new Error('lost')).mockResolvedValue({})
  const step = useJoinStep()
  for (const joins of [false, true]) {
    const start = begin(step)
    await vi.waitFor(() => expect(step.open.value).toBe(true))
    step.answer('join')
    expect(await start).toBe(joins)
    expect(dialogs.toast?.text).toMatch(joins ? /joined/ : /./)
  }
  // The service may not know of it yet.
  expect(await begin(step)).toBe(true)
})

test('who has joined, but whose answer got lost, has joined', async () => {
  vi.mocked(campaignApi.enroll).mockImplementation(async () => {
    throw new NetworkError('no answer')
  })
  expect(await quickly(() => joinCampaign('first'))).toBe(false)
  // Joining still throws. Only the campaign's reply has changed, so the success comes from the
  // check that joinCampaign hands to sendForSure.
  vi.mocked(campaignApi.current).mockResolvedValue(reply({ enrolled: true }))
  expect(await joinCampaign('first')).toBe(true)
})
