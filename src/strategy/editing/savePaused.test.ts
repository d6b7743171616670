import { beforeEach, expect, test, vi } from 'vitest'
import { BusinessError } from '@/api/failure'
import { dialogs, toast } from '@/platform/dialogs'
import { showStrategySaveError } from './saveFailure'
import { offerResumeAfterSave, saveWithPauseFlow } from './savePaused'

const refused = (msg: string, code = 1) => new BusinessError({ statusCode: 200, data: { code, msg } })
const running = refused('策略运行中不允许修改杠杆')

/** Answers the questions in order. Returns their titles. */
function answering(...answers: boolean[]): string[] {
  const asked: string[] = []
  void (async () => {
    for (const answer of answers) {
      const question = await vi.waitUntil(() => dialogs.questions[0])
      asked.push(question.options.title ?? '')
      question.answer(answer)
    }
  })()
  return asked
}

const PAUSE = 'strategy_edit_pause_required_title'

beforeEach(() => toast('nothing'))

function request({ saves, touches = false, reply = { data: { status: 'paused' } } as unknown }: Edit) {
  const calls: string[] = []
  return {
    calls,
    isActive: () => true,
    touchesRestrictedConfig: () => touches,
    save: async () => {
      calls.push('save')
      const failure = saves.shift()
      if (failure) throw failure
    },
    pause: async () => {
      calls.push('pause')
      return reply
    },
    onPaused: () => void calls.push('paused'),
  }
}
interface Edit {
  saves: (Error | null)[]
  touches?: boolean
  reply?: unknown
}

test.each<[string, Edit, boolean[], object, string[]]>([
  ['touches nothing', { saves: [null] }, [], { kind: 'saved', pausedByFlow: false }, ['save']],
  [
    'changes the leverage',
    { saves: [null], touches: true, reply: { status: 'paused' } },
    [true],
    { kind: 'saved', pausedByFlow: true },
    ['pause', 'paused', 'save'],
  ],
  ['is not to pause', { saves: [null], touches: true }, [false], { kind: 'cancelled' }, []],
  [
    'is refused because it runs',
    { saves: [running, null] },
    [true],
    { kind: 'saved', pausedByFlow: true },
    ['save', 'pause', 'paused', 'save'],
  ],
])('an edit of a running strategy that %s', async (_, edit, answers, result, calls) => {
  const asked = answering(...answers)
  const given = request(edit)
  expect(await saveWithPauseFlow(given)).toEqual(result)
  expect(given.calls).toEqual(calls)
  expect(asked).toEqual(answers.map(() => PAUSE))
})

test('a pause that is not confirmed saves nothing', async () => {
  answering(true)
  const given = request({ saves: [null], touches: true, reply: { code: 0, data: {} } })
  const failure = await saveWithPauseFlow(given).catch((error: unknown) => error)
  expect(given.calls).toEqual(['pause'])
  showStrategySaveError(failure, 'other')
  expect(dialogs.toast?.text).toBe('策略暂停失败，请刷新后重试')
})

test('a save that fails after the pause says that the strategy stays paused, once', async () => {
  const asked = answering(true, true)
  const failure = refused('参数超出范围')
  await expect(saveWithPauseFlow(request({ saves: [failure], touches: true }))).rejects.toBe(failure)
  showStrategySaveError(failure, 'other')
  expect(asked).toEqual([PAUSE, 'legacy_phrases_locale_text13'])
  expect(dialogs.toast?.text).toBe('nothing')
})

const noNews = async () => []

test('a resume is tried for as long as the user likes', async () => {
  const resume = vi
    .fn<() => Promise<unknown>>()
    .mockResolvedValueOnce({ data: { status: 'paused' } })
    .mockRejectedValueOnce(refused('余额不足'))
    .mockResolvedValueOnce({ data: { status: 'active' } })
  answering(true, true, true)
  expect(await offerResumeAfterSave({ findNews: noNews, resume })).toBe(true)
  expect(resume).toHaveBeenCalledTimes(3)

  answering(true, false)
  resume.mockRejectedValueOnce(refused('余额不足'))
  expect(await offerResumeAfterSave({ findNews: noNews, resume })).toBe(false)
  expect(dialogs.toast?.text).toBe('strategy_edit_stay_paused_toast')
})

test.each([
  ['before the question', [['止损'], ['止损']], []],
  ['after it', [[], ['止损'], ['止损']], ['strategy_edit_resume_ask_title']],
])('what was changed elsewhere %s keeps the strategy paused, and is named', async (_, news, questions) => {
  const asked = answering(...questions.map(() => true), true)
  const resume = vi.fn<() => Promise<unknown>>()
  expect(await offerResumeAfterSave({ findNews: async () => news.shift()!, resume })).toBe(false)
  expect(asked).toEqual([...questions, 'strategy_edit_resume_ask_title'])
  expect(resume).not.toHaveBeenCalled()
})
