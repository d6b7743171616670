/*
 * Runs launches against a mocked service, where `send` takes the launch and `ask` tells whether
 * the strategy already runs. By default nothing runs and the strategy is as the user saw it, so a
 * test sets just the replies that matter to it, in the order in which the code asks: first the
 * check before sending, then the search for a lost answer. The outcome is mostly checked in two
 * places, the returned result and the run that `runOf` gives to all screens.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { BusinessError, NetworkError, ReplyError } from '@/api/failure'
import { clearTokens } from '@/api/session'
import { runOf } from '../runs'
import { findLostLaunch, launchOnce, readLaunchResult } from './launchOnce'

vi.mock('@/api/bitget')
const send = vi.mocked(bitgetApi.launchStrategy)
const ask = vi.mocked(bitgetApi.getStrategyPlazaDetail)

const reply = (start?: object) => ({ code: 0, data: { instance: { instance_id: 'i1' }, start } })
const lost = new NetworkError('no answer')
/**
 * A null status gives a null instance id too, as for a strategy that the user doesn't run.
 */
const detail = (status: string | null) => ({
  data: { bg_strategy_id: 's1', user_run_status: status, user_run_instance_id: status && 'i7' },
})

const isAsSeen = vi.fn<() => Promise<boolean>>()
const launch = (body: object = {}, isLost = false) => launchOnce({ strategyId: 's1', body, isAsSeen, isLost })

beforeEach(() => {
  // The reset also drops replies that an earlier test queued and didn't use, so the defaults have
  // to be set after it.
  vi.resetAllMocks()
  emptyUserState()
  ask.mockResolvedValue(detail(null))
  isAsSeen.mockResolvedValue(true)
})

// Only a real `true` counts as started: the text 'true' is unclear. With `ok` false, `requested`
// true means failed; otherwise AUTO_START_DISABLED gives created, and another reason gives held.
test.each([
  [{ ok: true }, 'started', 'active'],
  [{ ok: false, requested: false, reason: 'AUTO_START_DISABLED' }, 'created', 'draft'],
  [{ ok: false, requested: false, reason: 'RUNNER_BUSY' }, 'held', 'draft'],
  [{ ok: false, requested: true, msg: ' no runner ' }, 'failed', 'draft'],
  [{ ok: 'true' }, 'unclear', 'unknown'],
  [undefined, 'unclear', 'unknown'],
])('a launch that ends with %j has %s', async (start, outcome, status) => {
  send.mockResolvedValue(reply(start))
  expect(await launch()).toMatchObject({ outcome, instanceId: 'i1' })
  expect(runOf('s1')).toEqual({ status, instanceId: 'i1' })
})

test('the service says in its own words why a start has failed', () =>
  expect(readLaunchResult(reply({ ok: false, requested: true, msg: ' no runner ' })).message).toBe(
    'no runner',
  ))

test.each([
  ['running', true, 'started', 'active'],
  ['created', true, 'unclear', 'unknown'],
  ['created', false, 'created', 'draft'],
])('a launch whose answer gets lost is found as %s', async (status, auto_start, outcome, run) => {
  // The first reply lets the launch be sent, the second is what the search finds afterwards.
  // 'created' is the wanted end if `auto_start` is false, but leaves the trading open if a start
  // was asked for.
  ask.mockResolvedValueOnce(detail(null)).mockResolvedValueOnce(detail(status))
  send.mockRejectedValueOnce(lost)
  expect(await launch({ auto_start })).toMatchObject({ outcome, instanceId: 'i7' })
  expect(runOf('s1').status).toBe(run)
})

test('nothing starts twice, whatever has become of an earlier launch', async () => {
  vi.useFakeTimers()
  send.mockRejectedValueOnce(lost)
  ask.mockResolvedValueOnce(detail(null)).mockRejectedValue(lost)
  // The second try doesn't say that nothing was started, because the first one may have been.
  for (const isLost of [false, true]) {
    // The rejection is caught before the clock moves, or it would count as unhandled while the
    // timers run.
    const failure = launch({}, isLost).catch((error: Error) => error.message)
    await vi.advanceTimersByTimeAsync(30_000)
    expect(await failure).toContain('“确认启动”没有收到回复')
  }
  vi.useRealTimers()

  // As long as it isn't known, nothing is sent.
  ask.mockRejectedValueOnce(lost)
  await expect(launch()).rejects.toThrow('没有启动')
  ask.mockResolvedValueOnce(detail('running'))
  expect(await launch()).toMatchObject({ outcome: 'running', instanceId: 'i7' })
  expect(runOf('s1')).toEqual({ status: 'active', instanceId: 'i7' })
  // Of the four launches in this test only the first got as far as sending.
  expect(send).toHaveBeenCalledTimes(1)
})

test('a launch that nobody knew of is found once the line is back, even after minutes', async () => {
  vi.useFakeTimers()
  ask.mockRejectedValue(lost)
  const found = findLostLaunch({ strategyId: 's1', body: {} })
  await vi.advanceTimersByTimeAsync(120_000)
  // Two minutes of failures haven't ended the search, and the next question within 2 seconds gets
  // the answer.
  ask.mockResolvedValue(detail('running'))
  await vi.advanceTimersByTimeAsync(2000)
  vi.useRealTimers()
  expect(await found).toMatchObject({ outcome: 'started', instanceId: 'i7' })
  expect(runOf('s1').status).toBe('active')
})

test('with other position actions than on screen nothing starts, unless the launch has its own', async () => {
  isAsSeen.mockResolvedValue(false)
  expect([await launch(), send.mock.calls]).toEqual([null, []])
  send.mockResolvedValue(reply({ ok: true }))
  // Even an empty object is truthy and so counts as the launch's own actions: `isAsSeen` still
  // says false, but isn't asked.
  expect(await launch({ position_actions: {} })).toMatchObject({ outcome: 'started' })
})

test.each([
  new BusinessError({ statusCode: 200, data: { code: 400, data: { reason: 'QUOTA_EXCEEDED' } } }),
  new ReplyError({ statusCode: 422, data: {} }),
])('a refused launch leaves no trace', async (refusal) => {
  send.mockRejectedValueOnce(refusal)
  // The very same error has to come through, because the caller tells the user why it was refused.
  await expect(launch()).rejects.toBe(refusal)
  expect(runOf('s1').status).toBe('never')
})

test('the reply to a user who has left tells nothing to the next one', async () => {
  // The user leaves while the request is under way. The session noted at the start is then no
  // longer the current one, so the run isn't told and stays 'never'.
  send.mockImplementation(async () => {
    clearTokens()
    emptyUserState()
    return reply({ ok: true })
  })
  await launch()
  expect(runOf('s1').status).toBe('never')
})
