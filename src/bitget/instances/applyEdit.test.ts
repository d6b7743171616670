import { beforeEach, expect, test, vi } from 'vitest'
import { emptyUserState } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { NetworkError } from '@/api/failure'
import { readInstanceForm } from '../config/form'
import { runOf } from '../runs'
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
const edited = { ...readInstanceForm(row()), leverage: '20.0' }
const standsAs = (more: object) => api.getInstanceDetail.mockResolvedValue({ data: row(more) })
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
  expect(await applyEdit(instance({ status: 'Enabled' }), edited)).toMatchObject({
    isStored: true,
    problem: '',
    now: { leverage: 20 },
  })
  expect(api.editApplyInstance).toHaveBeenCalledExactlyOnceWith('i1', { leverage: 20 })
  await applyEdit(instance({ status: 'paused' }), edited)
  expect(api.updateInstance).toHaveBeenCalledExactlyOnceWith('i1', { leverage: 20 })
})

test.each([
  {
    what: 'refused after its pause',
    answer: refusal,
    now: { status: 'paused' },
    isStored: false,
    problem: 'no',
  },
  { what: 'lost, but done', answer: null, now: { leverage: 20 }, isStored: true, problem: '' },
  { what: 'lost before it was done', answer: null, now: {}, isStored: false, problem: /没有收到/ },
  {
    what: 'lost, done, and still paused',
    answer: null,
    now: { leverage: 20, status: 'paused' },
    isStored: true,
    problem: /没有收到/,
  },
])('an edit that was $what: the instance tells how it stands', async ({ answer, now, isStored, problem }) => {
  if (answer) api.editApplyInstance.mockResolvedValue(answer)
  else api.editApplyInstance.mockRejectedValue(new NetworkError('no answer'))
  standsAs(now)
  const edit = await applyEdit(instance(), edited)
  expect(edit).toMatchObject({ isStored, now: { record: now } })
  expect(edit.problem).toMatch(problem)
  expect(runOf('s1').status).toBe('status' in now ? 'paused' : 'active')
})

test('without any answer nobody says that it was saved', async () => {
  api.editApplyInstance.mockRejectedValue(new NetworkError('no answer'))
  api.getInstanceDetail.mockRejectedValue(new NetworkError('no answer'))
  expect(await applyEdit(instance(), edited)).toMatchObject({ isStored: false, now: undefined })
})
