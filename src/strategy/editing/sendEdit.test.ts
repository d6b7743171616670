/*
 * Plays whole edits through sendEdit against a small fake service: one strategy record that the
 * mocked API calls read and change, and a line that can go dead. The helper edit() sends leverage
 * 5, answers the questions as they come up, and returns their titles with whatever failure the
 * form still has to tell. The record and the switches beside it are shared by the fake calls and
 * set afresh before each test. Within a test they carry over from one edit() to the next, which is
 * how the tests show that a later save picks up a pause left behind.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { BusinessError, NetworkError, untoldFailure } from '@/api/failure'
import { quickly } from '@/api/quickly'
import { strategyApi } from '@/api/strategy'
import { dialogs, toast } from '@/platform/dialogs'
import { noteUser } from '@/session/userInfo'
import { emptyUserState } from '@/session/userState'
import { takeMissedDeeds } from '@/strategy/own/missedDeeds'
import { sendEdit } from './sendEdit'

vi.mock('@/api/analytics')
vi.mock('@/api/strategy')
const api = vi.mocked(strategyApi)

const lost = () => new NetworkError('no answer')
/**
 * Code 7 by default, since only code 1 can mean a conflict or a running strategy. Such a refusal
 * is therefore simply a failure.
 */
const refusal = (code = 7, msg = 'Not now') => new BusinessError({ statusCode: 200, data: { code, msg } })

/** The service, with one strategy that holds a position. */
let strategy: { id: number; symbol: string; leverage: number; user_run_status: string }
let isOnline: boolean
/** What arrives there only while the user reads the next question. */
let late: Partial<typeof strategy>
/** Whether the edit changes something that a running strategy can't change. */
let isRestricted: boolean

/** Does it. Its answer may get lost, and the line with it. */
const answer = (change: Partial<typeof strategy>, loses?: 'answer' | 'line') => async () => {
  // With the line dead nothing arrives, so the record stays as it was. Past this point the change
  // is made even if its answer is then lost, which is the case where the sender can't tell what
  // happened.
  if (!isOnline) throw lost()
  Object.assign(strategy, change)
  // Losing only the answer leaves the strategy readable, so a lookup can still settle the matter.
  // Losing the line makes the lookup fail as well.
  isOnline = loses !== 'line'
  if (loses) throw lost()
  return { code: 0, data: {} }
}

beforeEach(() => {
  // Also drops one-time answers that an earlier test queued but didn't use up.
  vi.resetAllMocks()
  emptyUserState()
  toast('nothing')
  isOnline = true
  late = {}
  isRestricted = true
  strategy = { id: 7, symbol: 'BTC/USDT', leverage: 3, user_run_status: 'active' }
  const read = (data: () => object) => async () => {
    if (!isOnline) throw lost()
    return { code: 0, data: data() }
  }
  // Each read gets its own copy, so a later change of the record can't alter what was already
  // handed out.
  api.getDetail.mockImplementation(read(() => ({ ...strategy })))
  // An open position, so that a strategy left paused has something to be named in the box about
  // what is left.
  const position = { side: 'LONG', size: '0.05', entry_price: '80000' }
  api.getPerformance.mockImplementation(read(() => ({ position: { items: [position] } })))
  api.pause.mockImplementation(answer({ user_run_status: 'paused' }))
  api.resume.mockImplementation(answer({ user_run_status: 'active' }))
  api.update.mockImplementation(answer({ leverage: 5 }))
})

/** Saves another leverage, and answers the questions: all that are asked, and what the form says in the end. */
async function edit(...answers: boolean[]) {
  const asked: string[] = []
  const state = { isDone: false }
  const body = { leverage: 5 }
  const sent = sendEdit({
    id: '7',
    title: 'Mine',
    seen: { ...strategy },
    body,
    needsPause: isRestricted && strategy.user_run_status === 'active',
  })
  // An empty problem means that the form has nothing to say: either the edit went through, or a
  // box has already told the failure.
  const problem = sent.then(
    () => '',
    (error: unknown) => untoldFailure(error),
  )
  void problem.finally(() => (state.isDone = true))
  await quickly(async () => {
    while (!state.isDone || dialogs.questions.length) {
      const [question] = dialogs.questions
      if (question) {
        asked.push(question.options.title!)
        // The line comes back while he reads.
        isOnline = true
        Object.assign(strategy, late)
        // Questions beyond the given answers get a no. That is why the closing box about open
        // positions needs no answer in the tests.
        question.answer(answers.shift() ?? false)
      }
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
    // sendEdit doesn't wait for the box about what is left, so that box may come up only after the
    // edit has settled.
    await new Promise((resolve) => setTimeout(resolve, 100))
    for (const { options, answer } of dialogs.questions) {
      asked.push(options.title!)
      answer(false)
    }
  })
  return { asked, problem: await problem }
}

const PAUSE = 'strategy_edit_pause_required_title'
const SAVED = 'strategy_edit_resume_ask_title'
const FAILED = 'legacy_phrases_locale_text13'
const PAUSED = 'strategy_index_pages_text58'
const OPEN = '「Mine」已暂停，还有持仓'
const AGAIN = 'strategy_edit_resume_failed_title'

test.each([
  ['touches nothing that is fixed meanwhile', false, [], [], [1, 0, 0]],
  ['is not to pause it', true, [false], [PAUSE], [0, 0, 0]],
  ['is refused because it runs', false, [true, true], [PAUSE, SAVED], [2, 1, 1]],
])('an edit of a running strategy that %s', async (_, restricted, answers, asked, calls) => {
  isRestricted = restricted
  // Only the last row begins with a yes. Its edit claims to need no pause, and the service refuses
  // it: two updates, one pause and one resume.
  if (answers[0]) api.update.mockRejectedValueOnce(refusal(1, '策略运行中不允许修改杠杆'))
  expect(await edit(...answers)).toEqual({ asked, problem: '' })
  expect([api.update, api.pause, api.resume].map(({ mock }) => mock.calls.length)).toEqual(calls)
  expect(strategy.user_run_status).toBe('active')
})

test.each([
  ['resumed', true, [PAUSE, SAVED], 'active'],
  ['left paused, with what is open', false, [PAUSE, SAVED, OPEN], 'paused'],
])('a strategy that was paused for an edit is %s', async (_, resumes, asked, status) => {
  expect(await edit(true, resumes)).toEqual({ asked, problem: '' })
  expect(strategy).toMatchObject({ leverage: 5, user_run_status: status })
})

test.each([
  ['is refused', async () => Promise.reject(refusal()), FAILED, 3],
  ['never arrives', async () => Promise.reject(lost()), FAILED, 3],
])('if the save after a pause %s, a box says so, and offers to resume', async (_, save, title, leverage) => {
  api.update.mockImplementation(save)
  expect(await edit(true, true)).toEqual({ asked: [PAUSE, title], problem: '' })
  expect(strategy).toMatchObject({ leverage, user_run_status: 'active' })

  // Left paused without being saved, the strategy keeps the note of its pause. The next edit
  // therefore skips the question about pausing, saves, and offers to resume.
  expect((await edit(true, false)).asked).toEqual([PAUSE, title, OPEN])
  // The next save offers it again.
  api.update.mockImplementation(answer({ leverage: 5 }))
  expect((await edit(true)).asked).toEqual([SAVED])
  expect(strategy).toMatchObject({ leverage: 5, user_run_status: 'active' })
})

test('a save whose answer gets lost with the line is not told as failed, nor as changed elsewhere', async () => {
  // The edit is in the record, but the lookup fails too, so the box says that nobody knows. By the
  // time of the yes the line is back: the lookup finds leverage 5, takes it as the user's own
  // edit, and the strategy resumes without a second question.
  api.update.mockImplementation(answer({ leverage: 5 }, 'line'))
  expect(await edit(true, true)).toEqual({ asked: [PAUSE, PAUSED], problem: '' })
  expect(strategy).toMatchObject({ leverage: 5, user_run_status: 'active' })
})

test('a save that arrives after it was told as failed does not trade before the user has agreed to it', async () => {
  // Leverage 5 reaches the record only while the box about the failure is open. The yes given
  // there was for leverage 3, so the offer is made again, and this time it gets the default no.
  api.update.mockImplementation(async () => {
    late = { leverage: 5 }
    throw lost()
  })
  expect(await edit(true, true)).toEqual({ asked: [PAUSE, FAILED, SAVED, OPEN], problem: '' })
  expect(strategy).toMatchObject({ leverage: 5, user_run_status: 'paused' })
})

test('a reply without the strategy does not say that nothing was saved', async () => {
  strategy.user_run_status = 'paused'
  api.update.mockImplementation(answer({ leverage: 5 }, 'answer'))
  // The lookup is answered, but without a record, so it proves neither that the edit was saved nor
  // that it wasn't.
  api.getDetail.mockResolvedValue({ code: 0, data: null })
  expect((await edit()).problem).toContain('“保存”没有收到回复')
})

test('if nobody knows of the pause, the next save finds it, and offers to resume', async () => {
  // The pause is done, but neither its answer nor a lookup gets through. Since it wasn't refused,
  // its note is kept, and the second edit starts from there.
  api.pause.mockImplementation(answer({ user_run_status: 'paused' }, 'line'))
  const { asked, problem } = await edit(true)
  expect([asked, problem]).toEqual([[PAUSE], expect.stringContaining('“暂停”没有收到回复')])
  expect(api.update).not.toHaveBeenCalled()
  isOnline = true
  expect(await edit(true)).toEqual({ asked: [SAVED], problem: '' })
  expect(strategy).toMatchObject({ leverage: 5, user_run_status: 'active' })
})

test('if nobody knows of the resume, the next save offers it again', async () => {
  // Here the resume never reaches the record, so the strategy is still paused when the next edit
  // begins.
  api.resume.mockImplementationOnce(async () => {
    isOnline = false
    throw lost()
  })
  expect((await edit(true, true)).asked).toEqual([PAUSE, SAVED])
  isOnline = true
  expect((await edit(true)).asked).toEqual([SAVED])
  expect(strategy.user_run_status).toBe('active')
})

test('a resume is tried for as long as the user likes', async () => {
  api.resume.mockRejectedValueOnce(refusal()).mockRejectedValueOnce(refusal())
  expect((await edit(true, true, true, true)).asked).toEqual([PAUSE, SAVED, AGAIN, AGAIN])
  expect(strategy.user_run_status).toBe('active')

  // The strategy runs again after the first half, so this edit asks for its own pause first.
  api.resume.mockRejectedValueOnce(refusal())
  expect((await edit(true, true, false)).asked).toEqual([PAUSE, SAVED, AGAIN, OPEN])
  expect(dialogs.toast?.text).toBe('strategy_edit_stay_paused_toast')
})

test.each([true, false])(
  'whose login runs out after a pause has not decided, whatever the question got: %s',
  async (answer) => {
    // Fetched before it is replaced: looked up inside the new function, it would be that function
    // itself and call itself without end.
    const save = api.update.getMockImplementation()!
    api.update.mockImplementation(async (...edited) => {
      // The login ends during the save, thus after the pause but before the offer to resume.
      noteUser('1')
      return save(...edited)
    })
    expect((await edit(true, answer)).asked).toEqual([PAUSE, SAVED])
    // He is told once he is back.
    expect(takeMissedDeeds()).toEqual([{ venue: 'weex', deed: 'edit', id: '7', title: 'Mine' }])
  },
)

test.each([
  ['before the question', []],
  ['after it', [SAVED]],
])('what was changed elsewhere %s keeps the strategy paused, and is named', async (_, questions) => {
  const other = { symbol: 'ETH/USDT' }
  const save = api.update.getMockImplementation()!
  api.update.mockImplementation(async (...edited) => {
    // Held back, the other pair shows up only in the lookup after the yes. Written at once, it is
    // found before any offer is made, and only the box that names it appears.
    if (questions.length) late = other
    else Object.assign(strategy, other)
    return save(...edited)
  })
  expect((await edit(true, true, true)).asked).toEqual([PAUSE, ...questions, SAVED, OPEN])
  expect(api.resume).not.toHaveBeenCalled()
})

test('a pause that is not done saves nothing', async () => {
  // The reply looks like success, but the record stays active, and that must count as a failed
  // pause.
  api.pause.mockResolvedValue({ code: 0, data: {} })
  expect(await edit(true)).toEqual({ asked: [PAUSE], problem: '策略暂停失败，请刷新后重试' })
  expect(api.update).not.toHaveBeenCalled()
})
