/*
 * Runs saveWithPause and offerResumeAfterSave against stubs for saving, pausing, resuming and
 * looking up news, with the questions answered in the background. The first group compares the
 * order of the calls with the questions asked. The others follow a strategy that is already
 * paused: whether it ends active, paused or unknown (null), and how often the user is asked on the
 * way. Answers must be queued with answering() before the call under test is awaited, or its
 * question would wait for ever.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { BusinessError, SignInError } from '@/api/failure'
import { dialogs, toast } from '@/platform/dialogs'
import { noteUser } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { offerResumeAfterSave, saveWithPause } from './savePaused'

const refused = (msg: string, code = 1) => new BusinessError({ statusCode: 200, data: { code, msg } })
const running = refused('策略运行中不允许修改杠杆')

/** Answers the questions in order. Returns their titles. */
function answering(...answers: boolean[]): string[] {
  // This is returned while still empty and fills up as questions are answered, so it may be
  // compared only after the tested call has been awaited.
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

function request({ saves, touches = false }: Edit) {
  const calls: string[] = []
  return {
    calls,
    isActive: () => true,
    touchesRestrictedConfig: () => touches,
    save: async () => {
      // Noted before the outcome is known, so a refused save counts too: [running, null] gives
      // save, pause, save.
      calls.push('save')
      const failure = saves.shift()
      if (failure) throw failure
    },
    pause: async () => void calls.push('pause'),
  }
}
interface Edit {
  saves: (Error | null)[]
  touches?: boolean
}

test.each<[string, Edit, boolean[], boolean, string[]]>([
  ['touches nothing', { saves: [null] }, [], true, ['save']],
  ['changes the leverage', { saves: [null], touches: true }, [true], true, ['pause', 'save']],
  ['is not to pause', { saves: [null], touches: true }, [false], false, []],
  ['is refused because it runs', { saves: [running, null] }, [true], true, ['save', 'pause', 'save']],
])('an edit of a running strategy that %s', async (_, edit, answers, isSaved, calls) => {
  const asked = answering(...answers)
  const given = request(edit)
  expect(await saveWithPause(given)).toBe(isSaved)
  expect(given.calls).toEqual(calls)
  expect(asked).toEqual(answers.map(() => PAUSE))
})

const noNews = async () => []

test('a resume is tried for as long as the user likes', async () => {
  const resume = vi
    .fn<() => Promise<unknown>>()
    .mockRejectedValueOnce(refused('余额不足'))
    .mockRejectedValueOnce(refused('余额不足'))
    .mockResolvedValueOnce(null)
  // The first yes answers the offer to resume, the other two the box that follows each refusal.
  // The third resume succeeds and ends the loop.
  answering(true, true, true)
  expect(await offerResumeAfterSave({ findNews: noNews, resume })).toBe('active')
  expect(resume).toHaveBeenCalledTimes(3)

  answering(true, false)
  resume.mockRejectedValueOnce(refused('余额不足'))
  expect(await offerResumeAfterSave({ findNews: noNews, resume })).toBe('paused')
  expect(dialogs.toast?.text).toBe('strategy_edit_stay_paused_toast')
})

test('whose login runs out has not decided, and is asked nothing more', async () => {
  const findNews = vi.fn<() => Promise<string[]>>().mockResolvedValueOnce([])
  // The lookup before the question still works. The one after the user's yes fails, and that must
  // end in null instead of another offer to retry.
  findNews.mockRejectedValue(new SignInError())
  answering(true)
  expect(await offerResumeAfterSave({ findNews, resume: noNews })).toBeNull()
  expect(dialogs.questions).toEqual([])

  // From here on the no comes from a user who counts as absent, so it is not taken as a decision
  // to leave the strategy paused.
  noteUser('1')
  answering(false)
  expect(await offerResumeAfterSave({ findNews: noNews, resume: noNews })).toBeNull()
  emptyUserState()
})

test.each([
  ['before the question', [['止损']], []],
  ['after it', [[], ['止损']], ['strategy_edit_resume_ask_title']],
])('what was changed elsewhere %s keeps the strategy paused, and is named', async (_, news, questions) => {
  // The extra yes closes the last box, which names the news and has no cancel button.
  const asked = answering(...questions.map(() => true), true)
  const resume = vi.fn<() => Promise<unknown>>()
  expect(await offerResumeAfterSave({ findNews: async () => news.shift()!, resume })).toBe('paused')
  expect(asked).toEqual([...questions, 'strategy_edit_resume_ask_title'])
  expect(resume).not.toHaveBeenCalled()
})
