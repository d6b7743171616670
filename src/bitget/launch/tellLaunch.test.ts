/*
 * Plays the user's answers to what is asked after a launch and checks what is then started, told
 * or opened. `tellLaunch` waits for an answer, so a test calls it without awaiting, answers the
 * first question and awaits it afterwards. Lost launches ask nothing here and are judged by the
 * toast that is left.
 */
import { expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { quickly } from '@/api/quickly'
import { dialogs, toast } from '@/platform/dialogs'
import { startQuestions } from '../instances/startQuestions'
import { runOf } from '../runs'
import { goToInstances } from '../tabs'
import { followLostLaunch, tellLaunch } from './tellLaunch'

vi.mock('@/api/bitget')
vi.mock('../tabs')
const api = vi.mocked(bitgetApi)

test.each([
  ['created', 1],
  ['enabled', 0],
])(
  'after a launch that left open whether it trades, one that is %s is started %i times',
  async (status, times) => {
    vi.resetAllMocks()
    api.getInstanceDetail.mockResolvedValue({ data: { instance_id: 'i1', bg_strategy_id: 's1', status } })
    api.getInstanceStartOptions.mockResolvedValue({ data: { accounts_readable: false } })
    api.startInstance.mockResolvedValue({ code: 0 })
    const told = tellLaunch({ outcome: 'unclear', message: '', instanceId: 'i1' })
    dialogs.questions[0]!.answer(true)
    // Only an instance that doesn't run yet brings up the start question. Waiting for it with
    // 'enabled' would time out.
    if (times) (await vi.waitUntil(() => startQuestions[0])).start()
    await told
    expect(api.startInstance).toHaveBeenCalledTimes(times)
    expect(runOf('s1')).toEqual({ status: 'active', instanceId: 'i1' })
    expect(goToInstances).toHaveBeenCalledOnce()
  },
)

test.each([
  ['OK', true, 0],
  ['the way to his strategies', false, 1],
])('a failed start that names no instance can be closed with %s', async (_, agreed, times) => {
  vi.resetAllMocks()
  // Without an instance id there is nothing to start again, so agreeing merely closes the dialog
  // and declining leads to the instances.
  const told = tellLaunch({ outcome: 'failed', message: 'Busy', instanceId: '' })
  expect(dialogs.questions[0]).toMatchObject({ options: { confirmText: 'common.confirm' } })
  dialogs.questions[0]!.answer(agreed)
  await told
  expect(goToInstances).toHaveBeenCalledTimes(times)
  expect(api.startInstance).not.toHaveBeenCalled()
})

test.each([
  ['has started', { user_run_status: 'running' }, '「Mine」：已启用，即将开始运行'],
  ['has not started', { user_run_status: null }, '「Mine」：“确认启动”没有完成，请重试。'],
  ['may have started', {}, 'told before'],
])('a lost launch that %s is told as that after its wizard was closed', async (_, run, text) => {
  toast('told before', { duration: 10 * 60_000 })
  api.getStrategyPlazaDetail.mockImplementation(async () => {
    // A null status is an answer, namely that nothing has started. A missing key stands for a
    // service that can't be reached: nothing is told then, and the earlier toast stays.
    if (!('user_run_status' in run)) throw new Error('down')
    return { data: { bg_strategy_id: 's1', ...run } }
  })
  await quickly(() => followLostLaunch({ strategyId: 's1', body: {} }, 'Mine'))
  expect(dialogs.toast?.text).toBe(text)
})
