/*
 * Checks which page follows a login or a newly set password. Navigation and the survey service are
 * mocked, so each test sets a survey status, calls the router and looks at the calls it made. The
 * page stack and the survey draft are real state, which the last test needs to send a user back.
 */
import { expect, test, vi } from 'vitest'
import { surveyApi } from '@/api/survey'
import { back, redirect, switchTab } from '@/platform/pages'
import { createPage, showPages } from '@/platform/pageStack'
import { routeAfterPasswordSet, routeAfterSignIn } from './afterSignIn'
import { keepSurveyDraft } from './surveyDraft'
import { emptyUserState } from '@/session/userState'

vi.mock('@/api/survey')
vi.mock('@/platform/pages')

const basic = (is_completed: boolean) => ({ data: { stages: [{ stage: 'basic', is_completed }] } })
const HOME = [['/pages/index/index']]
const QUESTIONS = [['/pages/assessment/question', { stage: 'basic', origin: 'login' }]]

/**
 * Clearing forgets earlier calls but keeps the mocked survey status. Redirects are listed before
 * tab switches, so comparing with a single entry also proves that there was no second move.
 */
async function ways(go: () => Promise<void>) {
  vi.clearAllMocks()
  await go()
  return [...vi.mocked(redirect).mock.calls, ...vi.mocked(switchTab).mock.calls]
}

test.each([
  ['can not be read', null, HOME, HOME],
  ['is complete', { data: { is_completed: true, stages: [] } }, HOME, HOME],
  ['has its basic stage behind it', basic(true), HOME, HOME],
  ['is due', basic(false), QUESTIONS, [['/pages/first-login/index']]],
])('the way of a user whose assessment %s', async (_, reply, signedIn, passwordSet) => {
  const status = vi.mocked(surveyApi.getStatus)
  if (reply) status.mockResolvedValue(reply)
  else status.mockRejectedValue(new Error('no answer'))
  expect(await ways(() => routeAfterSignIn({ id: 1 }))).toEqual(signedIn)
  expect(await ways(routeAfterPasswordSet)).toEqual(passwordSet)
})

test('who has no password sets one first', async () => {
  vi.clearAllMocks()
  await routeAfterSignIn({ need_set_password: true })
  expect(redirect).toHaveBeenCalledWith('/pages/set-password/index')
  // The password comes before any question about the assessment, so the status isn't even fetched.
  expect(surveyApi.getStatus).not.toHaveBeenCalled()
})

test('whose login ran out during the assessment goes on with it, unless he is another', async () => {
  vi.clearAllMocks()
  vi.mocked(surveyApi.getStatus).mockResolvedValue(basic(true))
  // The router looks at the page below the login page, and goes back only if something was started
  // there.
  showPages(
    (['/pages/assessment/question', '/pages/login/index'] as const).map((path) => createPage(path, {}, 0)),
    'none',
  )
  const stage = 'experience_strategy'
  keepSurveyDraft({ opened: 'login basic', stage, index: 2, answers: {}, stageComplete: false })
  await routeAfterSignIn({ id: 1 })
  expect(back).toHaveBeenCalledOnce()
  expect(switchTab).not.toHaveBeenCalled()

  // The stack is unchanged, but the draft goes with its user. The count of `back` therefore stays
  // at one, and user 2 lands on the home page.
  emptyUserState()
  await routeAfterSignIn({ id: 2 })
  expect(back).toHaveBeenCalledOnce()
  expect(switchTab).toHaveBeenCalledWith('/pages/index/index')
})
