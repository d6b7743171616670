/*
 * Checks when `resumeRun` counts as done: the reply names the status, or else the service's record
 * has to show it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { resumeRun } from './runCalls'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const lost = () => Promise.reject(new NetworkError('no answer'))

// Each row has the reply to the resume, the status that the record shows, and whether the resume
// should succeed.
test.each([
  ['says so', async () => ({ code: 0, data: { status: 'active' } }), 'paused', true],
  ['says so of the user', async () => ({ code: 0, data: { user_run_status: 'active' } }), 'paused', true],
  ['only says yes', async () => ({ code: 0, data: null }), 'active', true],
  ['only says yes, but nothing has happened', async () => ({ code: 0, data: null }), 'paused', false],
  ['gets lost', lost, 'active', true],
])('a resume whose answer %s', async (_, answer, user_run_status, runs) => {
  vi.spyOn(strategyApi, 'getDetail').mockResolvedValue({ id: 15, user_run_status })
  vi.spyOn(strategyApi, 'resume').mockImplementation(answer)
  // Both outcomes are handled before time moves on, so a rejection can't go unhandled meanwhile.
  const isDone = resumeRun('15').then(
    () => true,
    () => false,
  )
  // Time is faked, so a wait inside the call ends only if the clock is moved on before the result
  // is awaited.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await isDone).toBe(runs)
})
