import { expect, test, vi } from 'vitest'
import { bitgetApi } from '@/api/bitget'
import { dialogs } from '@/platform/dialogs'
import { startQuestions } from '../instances/startQuestions'
import { runOf } from '../runs'
import { goToInstances } from '../tabs'
import { tellLaunch } from './tellLaunch'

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
    if (times) (await vi.waitUntil(() => startQuestions[0])).start()
    await told
    expect(api.startInstance).toHaveBeenCalledTimes(times)
    expect(runOf('s1')).toEqual({ status: 'active', instanceId: 'i1' })
    expect(goToInstances).toHaveBeenCalledOnce()
  },
)
