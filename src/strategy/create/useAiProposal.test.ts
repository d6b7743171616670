/*
 * Takes the AI proposal through wish, wait and proposal, with the survey gate and the AI call
 * replaced by mocks. The step belongs to the module and not to one call of `useAiProposal`, so
 * `emptyUserState` has to reset it before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ensureSurveyCompleted } from '@/account/gates'
import { aiApi } from '@/api/ai'
import { BusinessError } from '@/api/failure'
import { dialogs, toast } from '@/platform/dialogs'
import { emptyUserState } from '@/session/userState'
import { begun, forgetOldProposal } from './begun'
import { aiStep, useAiProposal } from './useAiProposal'

vi.mock('@/account/gates', () => ({ ensureSurveyCompleted: vi.fn<typeof ensureSurveyCompleted>() }))
const mayAsk = vi.mocked(ensureSurveyCompleted)
const recommend = vi.fn<typeof aiApi.recommendConfig>()

beforeEach(() => {
  emptyUserState()
  mayAsk.mockReset().mockResolvedValue(true)
  vi.spyOn(aiApi, 'recommendConfig').mockImplementation(recommend)
  recommend.mockReset()
  // A known text to start from: if it is still there at the end, no other toast was shown.
  toast('nothing')
})

test('an answer counts only for the wish that still waits for it', async () => {
  // The requests stay open until the test resolves them, so it can answer the first one after the
  // second was sent.
  const answers: ((reply: unknown) => void)[] = []
  recommend.mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  const { ask, askAnew } = useAiProposal()
  begun.wish.extra = '稳一点'
  const first = ask()
  // `ask` passes through 'checking' first, during which the step is still 'wish'. The request has
  // gone out once it says 'wait'.
  await vi.waitFor(() => expect(aiStep.value).toBe('wait'))
  // This makes the first `wanted()` false and sets `doing` back to 'nothing'. Without the latter,
  // the second `ask` would return at once.
  askAnew()
  const second = ask()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[0]?.({ config: { name: 'old' } })
  await first
  // The outdated answer neither becomes the proposal nor ends the wait, which by now belongs to
  // the second request.
  expect(aiStep.value).toBe('wait')
  answers[1]?.({ config: { name: 'new' } })
  await second
  expect(begun.proposal?.name).toBe('new')
  askAnew()
  expect([aiStep.value, begun.wish.extra]).toEqual(['wish', '稳一点'])
})

test.each([
  ['an assessment that has run out is asked for, and nothing else is said', false, 'nothing'],
  ['any other refusal is told in its own words', true, '额度已用完'],
])('%s', async (_rule, completed, said) => {
  // The first result lets the question through, the second answers `explain`, which checks again
  // after a refusal. If that one is false, `showFailure` is skipped and the toast stays 'nothing'.
  mayAsk.mockResolvedValueOnce(true).mockResolvedValueOnce(completed)
  recommend.mockRejectedValue(new BusinessError({ statusCode: 200, data: { code: 1, msg: '额度已用完' } }))
  const { ask } = useAiProposal()
  await ask()
  expect(mayAsk).toHaveBeenCalledTimes(2)
  expect([dialogs.toast?.text, aiStep.value]).toEqual([said, 'wish'])
})

test("an answer that comes after its user has gone is nobody else's", async () => {
  let answer!: (reply: unknown) => void
  recommend.mockImplementation(() => new Promise((resolve) => (answer = resolve)))
  const { ask } = useAiProposal()
  begun.wish.extra = '稳一点'
  const asked = ask()
  await vi.waitFor(() => expect(aiStep.value).toBe('wait'))
  // `askAnew` is registered with `belongsToUser`, so the request that is still open loses its
  // claim here, before its answer arrives.
  emptyUserState()
  answer({ config: { name: 'his' } })
  await asked
  expect([aiStep.value, begun.wish.extra]).toEqual(['wish', ''])
})

test('who comes back days later begins anew, also if the app was open all the time', async () => {
  recommend.mockResolvedValue({ config: { name: 'old' } })
  await useAiProposal().ask()
  forgetOldProposal()
  expect(aiStep.value).toBe('proposal')
  // A fresh proposal has just survived the same call; only its age, set back by two days, makes
  // the difference.
  begun.proposal!.at -= 2 * 86_400_000
  forgetOldProposal()
  expect(aiStep.value).toBe('wish')
})

test('a reply without settings is a failure, not a proposal', async () => {
  recommend.mockResolvedValue({ data: { reasoning: '…' } })
  const { ask } = useAiProposal()
  await ask()
  expect([dialogs.toast?.text, aiStep.value]).toEqual(['strategy_index_pages_text87', 'wish'])
})
