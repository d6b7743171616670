import { expect, test, vi } from 'vitest'
import { NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { pauseRun, resumeRun } from './runCalls'

const serviceHas = (user_run_status?: string) =>
  vi.spyOn(strategyApi, 'getDetail').mockResolvedValue({ id: 15, user_run_status })

const lost = () => Promise.reject(new NetworkError('no answer'))

test.each([
  ['says it', async () => ({ code: 0, data: { status: 'active' } }), 'paused', 'active'],
  ['says it of the user', async () => ({ code: 0, data: { user_run_status: 'active' } }), 'paused', 'active'],
  ['only says yes', async () => ({ code: 0, data: null }), 'active', 'active'],
  ['only says yes, but nothing has happened', async () => ({ code: 0, data: null }), 'paused', undefined],
  ['gets lost', lost, 'active', 'active'],
])('the status after a change whose answer %s', async (_, answer, status, found) => {
  serviceHas(status)
  vi.spyOn(strategyApi, 'resume').mockImplementation(answer)
  expect((await resumeRun('15'))?.status).toBe(found)
})

test('a pause is one even if its answer leaves the status out', async () => {
  serviceHas('paused')
  vi.spyOn(strategyApi, 'pause').mockResolvedValue({ code: 0, data: { id: 15 } })
  expect(await pauseRun('15')).toEqual({ status: 'paused' })
})
