/*
 * Checks what `applyEdit` reports after a save: whether the settings are stored, which problem the
 * user reads, and how the instance stands. The service is mocked: each test sets the reply to the
 * edit, and `standsAs` what later reads of the instance return. Where the answer is lost or
 * refused, the clock is fake, because the search for an answer takes its time.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { NetworkError } from '@/api/failure'
import { readInstanceForm } from '../config/form'
import { applyEdit } from './applyEdit'
import { readInstance } from './instance'

vi.mock('@/api/bitget')
const api = vi.mocked(bitgetApi)

const row = (more: object = {}) => ({
  instance_id: 'i1',
  bg_strategy_id: 's1',
  status: 'enabled',
  leverage: 10,
  ...more,
})
const instance = (more: object = {}) => readInstance(row(more))
/**
 * The form holds texts. "20.0" has to go out as the number 20, and has to match a stored 20, or a
 * finished edit would look undone.
 */
const edited = { ...readInstanceForm(row()), leverage: '20.0' }
const standsAs = (more: object) => api.getInstanceDetail.mockResolvedValue({ data: row(more) })
/**
 * The call itself is answered. The refusal is in its steps: the pause went through, the update did
 * not, and "no" is the reason to be shown.
 */
const refusal = {
  data: {
    ok: false,
    steps: [
      { step: 'pause', ok: true },
      { step: 'update', ok: false, reason: 'no' },
    ],
  },
}

beforeEach(() => {
  vi.resetAllMocks()
  emptyUserState()
})

test('a running instance is edited as it runs, any other is changed', async () => {
  api.editApplyInstance.mockResolvedValue({ data: { ok: true } })
  api.updateInstance.mockResolvedValue({ data: {} })
  standsAs({ leverage: 20 })
  // The capital letter must not matter: this still counts as running, and takes the call for
  // running instances.
  expect(await applyEdit(instance({ status: 'Enabled' }), edited)).toMatchObject({
    isStored: true,
    problem: '',
    now: { leverage: 20 },
  })
  expect(api.editApplyInstance).toHaveBeenCalledExactlyOnceWith('i1', { leverage: 20 })
  await applyEdit(instance({ status: 'paused' }), edited)
  expect(api.updateInstance).toHaveBeenCalledExactlyOnceWith('i1', { leverage: 20 })
})

const lost = () => Promise.reject(new NetworkError('no answer'))

/** Doesn't wait for the time that the search for an answer takes. */
async function searched<Result>(run: Promise<Result>): Promise<Result> {
  // `run` has begun before this line, since its promise is the argument. Moving the fake clock by
  // 30 seconds lets its waits pass.
  await vi.advanceTimersByTimeAsync(30_000)
  return run
}

describe('an edit without a plain yes', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  // Each row has the reply to the edit, what the record says afterwards, whether it counts as
  // stored, and the problem. In the last row, leverage 20 settles it, although the instance is
  // still paused.
  test.each([
    ['refused after its pause', async () => refusal, { status: 'paused' }, false, 'no'],
    ['lost, but done', lost, { leverage: 20 }, true, ''],
    ['lost before it was done', lost, {}, false, '“保存”没有完成，请重试。'],
    ['lost after its pause', lost, { status: 'paused' }, false, '“保存”没有完成，请重试。'],
    ['lost, done, and still paused', lost, { leverage: 20, status: 'paused' }, true, ''],
  ])('that was %s: the instance tells how it stands', async (_, answer, now, isStored, problem) => {
    api.editApplyInstance.mockImplementation(answer)
    standsAs(now)
    const edit = await searched(applyEdit(instance(), edited))
    expect(edit).toMatchObject({ isStored, problem, now: { record: now } })
  })

  test('that the service is still working on is done once it runs again', async () => {
    api.editApplyInstance.mockImplementation(lost)
    const paused = Array.from({ length: 8 }, () => ({ status: 'paused' }))
    // Ten reads in a row: the old settings, eight times paused, then paused with the new leverage.
    // Only after them does it run with 20.
    for (const now of [{}, ...paused, { status: 'paused', leverage: 20 }])
      api.getInstanceDetail.mockResolvedValueOnce({ data: row(now) })
    standsAs({ leverage: 20 })
    expect(await searched(applyEdit(instance(), edited))).toMatchObject({ isStored: true, problem: '' })
  })

  test('of which nobody knows is not told as saved, nor as failed', async () => {
    api.editApplyInstance.mockImplementation(lost)
    // No read succeeds either, so the result has no `now`, and its text says that no reply came.
    api.getInstanceDetail.mockImplementation(lost)
    const edit = await searched(applyEdit(instance(), edited))
    expect(edit).toEqual({ isStored: false, problem: expect.stringContaining('“保存”没有收到回复') })
  })
})
